# The message schema: protoc writes the classes, a small codec stands beside them.
folder(proto USES core)
