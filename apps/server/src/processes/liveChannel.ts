/** The live channel of an API process, with the features that handle its client events. */
import type { Server } from "node:http";
import type { Express } from "express";
import { onTyping } from "../office/chat/typing.ts";
import { attach, type LiveChannel, type LiveOptions } from "../office/live/liveServer.ts";

export function attachLiveChannel(
  server: Server,
  app: Express,
  isOpen?: LiveOptions["isOpen"],
): LiveChannel {
  return attach(server, app, { onTyping, isOpen });
}
