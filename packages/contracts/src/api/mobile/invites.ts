/** How a phone user joins and leaves a company. `:token` is an invitation's token, or a letter's exchange token. */
import type {
  AcceptedInvite,
  DiscoveredItem,
  InviteAnswers,
  InviteGroupView,
  LinkView,
  ResolvedLetterCode,
} from "../../phoneAccess.ts";
import { route, type Success } from "../route.ts";
import type { Credentials } from "./auth.ts";
import type { Done, Items } from "./shared.ts";

/**
 * Declares how an invitation turns into a link between a phone user and a company. An invitation's
 * token opens its group directly, while a code from a letter is resolved first. Someone without an
 * account registers with the token and confirms the mailed code; the items of the group are then
 * accepted one by one. The second table needs no token: it confirms links that were discovered for
 * the user, and ends a link.
 */
export const mobileInvitesApi = {
  resolveInvite: route("GET", "/v1/invites/:token").typed<{ response: Success<InviteGroupView> }>(),
  resolveInviteByCode: route("POST", "/v1/invites/resolve-code").typed<{
    body: { code: string };
    response: Success<ResolvedLetterCode>;
  }>(),
  /** The mailed code then goes to `verifyDeviceCode`. */
  registerFromInvite: route("POST", "/v1/invites/:token/register").typed<{
    body: Credentials;
    /**
     * Registering doesn't sign anyone in: there is one possible step and no tokens. Those come
     * once the code for this `challengeId` has been verified.
     */
    response: Success<{ step: "verify_email"; challengeId: string }>;
  }>(),
  acceptInviteItem: route("POST", "/v1/invites/:token/items/:inviteId/accept").typed<{
    /**
     * The answers belong to one `inviteId`, so a group with two items takes two calls.
     */
    body: { answers: InviteAnswers };
    response: Success<AcceptedInvite>;
  }>(),
};

export const mobileLinksApi = {
  getDiscovered: route("GET", "/v1/links/discovered").typed<{ response: Items<DiscoveredItem> }>(),
  confirmDiscovered: route("POST", "/v1/links/discovered/:candidateId/confirm").typed<{
    /**
     * The same type of answers as for accepting an invitation, so a change to it affects both ways
     * in.
     */
    body: { answers: InviteAnswers };
    response: Success<{ link: LinkView }>;
  }>(),
  leaveLink: route("POST", "/v1/links/:linkId/leave").typed<{ response: Done }>(),
};
