import { supportApi } from "@quorvex/contracts/api/support";
import { featureRouter } from "../../platform/requests/routes.ts";
import {
  createTicket,
  getTicket,
  listTickets,
  replyTicket,
  updateStatus,
} from "./supportController.ts";

export const supportRoutes = featureRouter("/support");
supportRoutes.serve(supportApi.list, listTickets);
supportRoutes.serve(supportApi.create, createTicket);
supportRoutes.serve(supportApi.get, getTicket);
supportRoutes.serve(supportApi.reply, replyTicket);
supportRoutes.serve(supportApi.changeStatus, updateStatus);
