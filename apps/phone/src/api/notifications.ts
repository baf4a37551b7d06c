/*
 * Reads notifications in pages and marks some or all as read.
 */
import { mobileNotificationsApi as api } from "@quorvex/contracts/api/mobile/notifications";
import type { QueryOf } from "@quorvex/contracts/api/route";
import { call } from "./client";

/**
 * A limit of 0 becomes undefined, which `urlOf` leaves out of the query.
 */
export const getNotifications = ({ cursor, limit }: QueryOf<typeof api.getNotifications> = {}) =>
  call(api.getNotifications, { query: { cursor, limit: limit || undefined } });
export const markRead = (body: { ids: string[] } | { all: true }) =>
  call(api.markRead, { body, ifLost: "sendAgain" });
