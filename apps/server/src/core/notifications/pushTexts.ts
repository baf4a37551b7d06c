/** The fixed texts and flags of the phone's notifications. A push never carries an amount or a name. */
import type { PermissionKey } from "@quorvex/contracts/phoneAccess";
import type { PhoneNotificationType } from "@quorvex/contracts/phoneEvents";
import { toYmd } from "@quorvex/rules/calendar/days";
import { formatDayAndMonth } from "@quorvex/rules/calendar/periodLabels";
import type { MobileNotification } from "../../records/phone/mobileNotifications.ts";

/**
 * What `textFor` returns. Without a due date it is the very object held in `TEXTS`, so a caller
 * must copy it before changing it.
 */
export interface PushText {
  title: string;
  body: string;
}

interface TypeEntry {
  /** Accented in the app, and pushed with high priority. */
  important: boolean;
  /** The user may mute it. */
  closable: boolean;
  en: PushText;
  tr: PushText;
}

/**
 * Three of the flag pairs. The fourth, neither important nor closable, is built in place for
 * `permissions_updated`.
 */
const ROUTINE = { important: false, closable: true };
const IMPORTANT = { important: true, closable: true };
const ALWAYS = { important: true, closable: false };

/**
 * Spreading copies the flags, so entries made from the same constant don't share an object. Both
 * languages get the same title.
 */
function entry(flags: typeof ROUTINE, en: string, tr: string): TypeEntry {
  return { ...flags, en: { title: "Quorvex", body: en }, tr: { title: "Quorvex", body: tr } };
}

/**
 * One entry serves both security types, so the person reads the same words whichever of the two
 * was raised.
 */
const NEW_SIGN_IN = entry(
  ALWAYS,
  "New sign-in to your Quorvex account",
  "Quorvex hesabınıza yeni giriş",
);

/**
 * The `Record` type makes the compiler demand an entry for each notification type, here and in
 * `TYPE_PERMISSION`. The keys also serve at run time as the list of known types, which
 * `isNotificationType` reads.
 */
export const TEXTS: Readonly<Record<PhoneNotificationType, TypeEntry>> = {
  payslip_published: entry(IMPORTANT, "Your new payslip is ready", "Yeni maaş pusulanız hazır"),
  payslip_corrected: entry(
    IMPORTANT,
    "One of your payslips was updated",
    "Pusulalarınızdan biri güncellendi",
  ),
  p60_ready: entry(ROUTINE, "Your P60 is ready", "P60 belgeniz hazır"),
  p45_ready: entry(ROUTINE, "Your P45 is ready", "P45 belgeniz hazır"),
  request_reply: entry(IMPORTANT, "You have a reply to your request", "Talebinize yanıt geldi"),
  request_status: entry(IMPORTANT, "Your request was updated", "Talebiniz güncellendi"),
  chat_message: entry(
    ROUTINE,
    "New message from your payroll team",
    "Bordro ekibinizden yeni mesaj",
  ),
  payrun_submitted: entry(ROUTINE, "A pay run was sent to HMRC", "Bir bordro HMRC'ye gönderildi"),
  payrun_rejected: entry(
    IMPORTANT,
    "A pay run needs attention",
    "Bir bordro ilgilenmenizi bekliyor",
  ),
  hmrc_due_soon: entry(
    ROUTINE,
    "A PAYE payment is due soon",
    "Bir PAYE ödemesinin son günü yaklaşıyor",
  ),
  permissions_updated: entry(
    { ...ROUTINE, closable: false },
    "Your access was updated",
    "Erişiminiz güncellendi",
  ),
  staff_change_done: entry(
    ROUTINE,
    "Your starter/leaver request was processed",
    "İşe giriş/çıkış talebiniz işlendi",
  ),
  transfer_update: entry(
    ALWAYS,
    "A payroll provider change needs your attention",
    "Bir bordro sağlayıcı değişikliği ilgilenmenizi bekliyor",
  ),
  security_new_device: NEW_SIGN_IN,
  security_token_reuse: NEW_SIGN_IN,
  export_failed: entry(
    IMPORTANT,
    "We couldn't prepare your data download — please try again",
    "Veri indirmeniz hazırlanamadı — lütfen tekrar deneyin",
  ),
};

/**
 * Typed as a set of plain strings so that `has` takes an unchecked type, while the constructor's
 * type argument still rejects a misspelt member.
 */
export const SECURITY_TYPES: ReadonlySet<string> = new Set<PhoneNotificationType>([
  "security_new_device",
  "security_token_reuse",
]);

/** The key that a Viewer needs to receive an employer-side notification of this type. Null: every Viewer receives it. */
export const TYPE_PERMISSION: Readonly<Record<PhoneNotificationType, PermissionKey | null>> = {
  payslip_published: null,
  payslip_corrected: null,
  p60_ready: null,
  p45_ready: null,
  request_reply: "act.requests",
  request_status: "act.requests",
  chat_message: "act.chat",
  payrun_submitted: "view.payments",
  payrun_rejected: "view.payments",
  hmrc_due_soon: "view.payments",
  permissions_updated: null,
  staff_change_done: "act.staffChanges",
  transfer_update: null,
  security_new_device: null,
  security_token_reuse: null,
  export_failed: null,
};

export function isNotificationType(type: string): type is PhoneNotificationType {
  // `in` would also accept inherited names such as "toString", and the lookups in `TEXTS` would
  // then find no texts or flags.
  return Object.hasOwn(TEXTS, type);
}

/**
 * The one body with a value filled in. It is a day, so the push still shows no amount or name.
 */
const DUE_ON = {
  en: (day: string) => `A PAYE payment is due on ${day}`,
  tr: (day: string) => `Bir PAYE ödemesinin son günü: ${day}`,
};

/** Turkish for "tr", English for any other locale. `params` are the notification's. */
export function textFor(
  type: string,
  locale?: string | null,
  params: MobileNotification["params"] = {},
): PushText | undefined {
  if (!isNotificationType(type)) return undefined;
  // Only the exact string "tr" matches: "tr-TR", null and a missing locale all give English.
  const language = locale === "tr" ? "tr" : "en";
  const text = TEXTS[type][language];
  // False for the other types. If `toYmd` gives nothing truthy for `due`, the fixed text is used
  // instead, so a bad date never blocks the push.
  const due = type === "hmrc_due_soon" && toYmd(params["due"]);
  // The copy keeps the title and replaces the body, leaving the shared entry in `TEXTS` unchanged
  // for the next call.
  return due ? { ...text, body: DUE_ON[language](formatDayAndMonth(due, language)) } : text;
}

export function isImportant(type: string): boolean {
  return isNotificationType(type) && TEXTS[type].important;
}

/**
 * An unknown type gives false, so it counts as one that can't be muted.
 */
export function isClosable(type: string): boolean {
  return isNotificationType(type) && TEXTS[type].closable;
}
