/** What the desktop's invitations of employees and of employers share. */
import { MAX_GROUP_COMPANIES, type SentGroup } from "@quorvex/contracts/phoneAccess";
import type { Request } from "express";
import { sendSystemLater, type SystemMail } from "../../../core/mail/mailService.ts";
import {
  type CreatedInvitation,
  createInviteGroup,
  type Invitation,
} from "../../services/invitations/createInviteGroup.ts";
import { PhoneError, type PhoneRefusal } from "../../services/phoneError.ts";
import type { CompanyScope } from "./scope.ts";

const MAX_EXTRA = MAX_GROUP_COMPANIES - 1;
const TOO_MANY: PhoneRefusal = [
  400,
  "MOBILE_RELATED_INVALID",
  `En çok ${MAX_EXTRA} ek şirket / At most ${MAX_EXTRA} extra companies`,
];

/** Anything but a list counts as an empty one. */
export function textsIn(value: unknown): string[] {
  return Array.isArray(value)
    ? value.map((entry: unknown) => (typeof entry === "string" ? entry : JSON.stringify(entry)))
    : [];
}

interface Extras<Candidate> {
  /** The ids that the desktop sent. */
  included: unknown;
  search: () => Promise<Candidate[]>;
  idOf: (candidate: Candidate) => string;
  /** The message for an id that is no selectable candidate. */
  refusal: string;
}

/** The related records that the user ticked. The search runs again here: the desktop's list isn't trusted. */
export async function chosenExtras<Candidate extends { selectable: boolean }>({
  included,
  search,
  idOf,
  refusal,
}: Extras<Candidate>): Promise<Candidate[]> {
  const ids = textsIn(included);
  if (ids.length > MAX_EXTRA) throw new PhoneError(TOO_MANY);
  const candidates = ids.length > 0 ? await search() : [];
  return [...new Set(ids)].map((id) => {
    const chosen = candidates.find((candidate) => idOf(candidate) === id);
    if (!chosen?.selectable) throw new PhoneError([400, "MOBILE_RELATED_INVALID", refusal]);
    return chosen;
  });
}

export function invite(
  { company, requester }: CompanyScope,
  invitation: Pick<Invitation, "kind" | "email" | "targets" | "letter">,
): Promise<CreatedInvitation> {
  const createdByType = requester.userType === "team" ? "team" : "agent";
  return createInviteGroup({
    ...invitation,
    agentId: company.agentId,
    createdBy: requester.userId,
    createdByType,
  });
}

export function sentGroup({ group, invites }: CreatedInvitation): SentGroup {
  return { id: String(group._id), companies: invites.length };
}

/** The mail leaves after the response, and its failure doesn't undo the invitation. */
export function mailInvitation<Template extends "mobile_invite_employee" | "mobile_invite_company">(
  req: Request,
  { group }: CreatedInvitation,
  mail: Pick<SystemMail<Template>, "template" | "vars">,
): void {
  sendSystemLater({
    ...mail,
    to: group.email,
    account: { model: "Users", id: group.agentId },
    source: `mobile.${mail.template}`,
    req,
  });
}
