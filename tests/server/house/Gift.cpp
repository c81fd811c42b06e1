/*
 * Books the amount on the account, then reports it in an item.
 */
#include "server/house/Gift.h"

CCItem Gift(Account& account, int bonus, int type, int id, int64_t num) {
  account.Give(type, id, num);
  CCItem item;
  item.set_type(type);
  item.set_id(id);
  item.set_num(int32_t(num));
  item.set_pre_num(int32_t(num));
  return item;
}
