import { chatApi, clientChatApi } from "@quorvex/contracts/api/chat";
import { companyTransfersApi } from "@quorvex/contracts/api/companyTransfers";
import { dashboardApi } from "@quorvex/contracts/api/dashboard";
import { service } from "../service.ts";

export const dashboardAPI = service(dashboardApi);

export const chatAPI = service(chatApi);

export const clientChatAPI = service(clientChatApi);

export const companyTransfersAPI = service(companyTransfersApi);
