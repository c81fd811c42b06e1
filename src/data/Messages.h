#pragma once

// The server's messages by name only; sources include the schema itself.
namespace com::halvorine::proto {
class CCAchData;
class CCAssetData;
class CCBall;
class CCCueData;
class CCCurPlayGameState;
class CCDailyWinReward;
class CCFileItem;
class CCGameData;
class CCOtherData;
class CCPlayer;
class CCPlayerContestResultRecord;
class CCRankResponse;
class CCRecordItem;
class CCRoomMgrStateResponse;
class CCRoomPlayerStatus;
class CCServerConfigData;
class CCSettingData;
class CCShootStatus;
class CCStatisData;
class CCSyncData;
class CCTaskData;
class CCTourPlayerState;
class CCTourRoomStateResponse;
class CCVideoData;
class CCVipData;
class CCWeekScoreItem;
class CCWinResponse;
}  // namespace com::halvorine::proto

using namespace com::halvorine::proto;
