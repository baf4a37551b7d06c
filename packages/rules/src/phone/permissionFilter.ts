/**
 * Removes from an employer-side answer what the link's keys don't allow. A removed member is absent, never
 * null. No function changes its input.
 */
import type { PermissionKey } from "@quorvex/contracts/phoneAccess";
import { hasPermission, type PermissionHolder } from "./mobilePermissions.ts";

/** `T`, with the members `Key` made optional. */
export type Filtered<T, Key extends string> = T extends object
  ? Omit<T, Key> & Partial<Pick<T, Key & keyof T>>
  : T;

function isObject(value: unknown): value is Readonly<Record<string, unknown>> {
  return typeof value === "object" && value !== null;
}

/** A shallow copy without these members. Anything but an object is returned as it is. */
export function omit<T, Key extends string>(value: T, keys: readonly Key[]): Filtered<T, Key> {
  if (!isObject(value) || keys.length === 0) return value as Filtered<T, Key>;
  const kept = Object.entries(value).filter(([name]) => !keys.some((key) => key === name));
  return Object.fromEntries(kept) as Filtered<T, Key>;
}

function hiddenWithout<Key extends string>(
  link: PermissionHolder,
  permission: PermissionKey,
  ...members: Key[]
): Key[] {
  return hasPermission(link, permission) ? [] : members;
}

export function home<T>(link: PermissionHolder, answer: T) {
  return omit(answer, hiddenWithout(link, "view.payments", "thisMonth", "dueNext"));
}

export function payrunDetail<T>(link: PermissionHolder, answer: T) {
  return omit(answer, hiddenWithout(link, "view.personPay", "rows"));
}

export function employeesList<T>(link: PermissionHolder, items: T[]): Filtered<T, "lastNet">[] {
  const hidden = hiddenWithout(link, "view.personPay", "lastNet");
  return Array.isArray(items) ? items.map((item) => omit(item, hidden)) : items;
}

export function employeeDetail<T>(link: PermissionHolder, answer: T) {
  return omit(answer, [
    ...hiddenWithout(link, "view.personPay", "recentPayslips"),
    ...hiddenWithout(link, "view.personalDetails", "address", "ninoMasked"),
  ]);
}

export function paymentMonth<T>(link: PermissionHolder, answer: T): T | undefined {
  return hasPermission(link, "view.payments") ? answer : undefined;
}

function withoutPayAmounts(holder: Readonly<Record<string, unknown>>) {
  const { pay } = holder;
  return isObject(pay) ? { ...holder, pay: omit(pay, ["annual", "hourly"]) } : holder;
}

/** Hides the new pay of a change, and a starter's pay, previous pay and previous tax. */
export function requestPayload<T>(link: PermissionHolder, payload: T): T {
  if (!isObject(payload) || hasPermission(link, "view.requestAmounts")) return payload;
  const { fields } = payload;
  const rest = withoutPayAmounts(
    omit(payload as Readonly<Record<string, unknown>>, ["previousPay", "previousTax"]),
  );
  // Every removed member is optional in the payloads' types.
  return (isObject(fields) ? { ...rest, fields: withoutPayAmounts(fields) } : rest) as T;
}
