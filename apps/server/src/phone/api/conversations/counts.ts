/** The counts on the two home screens. */
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { listForAccount } from "../../services/chat/conversations.ts";
import { type RequestScope, scopeFor } from "../../services/requests/scope.ts";

export async function unreadChat({ _id, accountId }: MobileLink): Promise<number> {
  const { items } = await listForAccount({ accountId });
  return items
    .filter(({ linkId }) => linkId === String(_id))
    .reduce((sum, { unread }) => sum + unread, 0);
}

/** Counts among the requests that the link may see. */
export function countRequests(link: MobileLink, filter: RequestScope): Promise<number> {
  return ServiceRequests.countDocuments({ $and: [scopeFor({ link }), filter] });
}
