/** `token` is the invitation link's token, or the exchange token of a letter's code. */
import { mobileInvitesApi as api } from "@quorvex/contracts/api/mobile/invites";
import type { InviteAnswers } from "@quorvex/contracts/phoneAccess";
import { deviceInfo } from "../device/deviceInfo";
import { call } from "./client";

export const resolveInvite = (token: string) => call(api.resolveInvite, { params: { token } });
/**
 * The typed code goes into the body, not the path. Looking it up uses nothing up, so it can be
 * asked again.
 */
export const resolveInviteByCode = (code: string) =>
  call(api.resolveInviteByCode, { body: { code }, ifLost: "changesNothing" });
/**
 * Waits for the device's details before anything is sent. After a lost answer the account may
 * exist already, and a repeat would be refused because the address is taken; hence the screen
 * decides how to go on.
 */
export const registerFromInvite = async (token: string, email: string, password: string) =>
  call(api.registerFromInvite, {
    params: { token },
    body: { email, password, device: await deviceInfo() },
    ifLost: "leftToScreen",
  });
export const acceptInviteItem = (token: string, inviteId: string, answers: InviteAnswers) =>
  call(api.acceptInviteItem, {
    params: { token, inviteId },
    body: { answers },
    ifLost: "sendAgain",
  });
