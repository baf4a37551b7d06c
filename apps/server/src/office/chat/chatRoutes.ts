/** The team chat. The client chats under `/chat/clients` are served by `phone/desk`. */
import { chatApi } from "@quorvex/contracts/api/chat";
import { featureRouter } from "../../platform/requests/routes.ts";
import { direct, list, listRefOptions, messages, read, search } from "./conversationController.ts";
import { edit, getOne, remove, send } from "./messageController.ts";

/**
 * Each `serve` below pairs a route of the contract with its handler. The handlers are typed by the
 * contract's route, so keep both names of a pair in step.
 */
export const chatRoutes = featureRouter("/chat");
// `list` also answers people who may not chat; the other handlers of `conversationController`
// refuse them.
chatRoutes.serve(chatApi.conversations, list);
chatRoutes.serve(chatApi.openDirect, direct);
chatRoutes.serve(chatApi.messages, messages);
chatRoutes.serve(chatApi.send, send);
chatRoutes.serve(chatApi.markRead, read);
chatRoutes.serve(chatApi.message, getOne);
chatRoutes.serve(chatApi.edit, edit);
chatRoutes.serve(chatApi.remove, remove);
chatRoutes.serve(chatApi.search, search);
chatRoutes.serve(chatApi.refOptions, listRefOptions);
