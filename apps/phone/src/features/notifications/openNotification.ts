/*
 * Opens the screen a notification points to, switching company beforehand if needed. One without a
 * route does nothing.
 */
import type { MeView } from "@quorvex/contracts/api/mobile/me";
import { router } from "expo-router";
import { getMe } from "../../api/me";
import { type NotificationRef, routeForNotification } from "../../lib/notificationRoute";
import { peekCached } from "../../lib/queryCache";
import { isLocked } from "../../session/lock";
import { switchTo } from "../../session/nav";
import { peekLinkId } from "../../session/role";

async function findLink(linkId: string) {
  const inView = (me: MeView | null | undefined) =>
    me?.links.find((link) => link.linkId === linkId);
  // The cached view answers without a request. It may predate a new link, so a miss asks the
  // server, and a failure there counts as not found.
  return (
    inView(peekCached("me")?.data as MeView | undefined) ?? inView(await getMe().catch(() => null))
  );
}

/** Screens show the active link's data, so a notification of another company switches to it first. */
export async function openNotification(notification: NotificationRef): Promise<void> {
  const route = routeForNotification(notification);
  if (!route) return;
  const { linkId } = notification;
  const link = linkId && linkId !== peekLinkId() ? await findLink(linkId) : undefined;
  // The lock may have closed while the link was looked up.
  if (isLocked()) return;
  if (link) switchTo(link.kind, link.linkId);
  router.push(route);
}
