/** Which inbox items pop up as desktop alerts for a person. */
import {
  type NotificationPreferences,
  PREF_DEFAULT,
  type PreferenceChange,
} from "@quorvex/contracts/api/notifications";
import { z } from "zod";
import { retryDuplicate } from "../../platform/database/connection.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { NotificationPrefs } from "../../records/office/notificationPrefs.ts";
import type { Scope } from "../viewer.ts";

/**
 * Validates, reads and saves one person's alert switches. A flag may be left out of a change, and
 * what is left out keeps its stored value or falls back to `PREF_DEFAULT` on reading. Saving ends
 * with a fresh read, so the caller gets the full set.
 */
const flag = z.boolean().optional();

export const preferenceChange = z.object({
  desktop: flag,
  sound: flag,
  categories: z
    .object({ hmrc: flag, deadlines: flag, employees: flag, reminders: flag, chat: flag })
    .optional(),
}) satisfies z.ZodType<PreferenceChange>;

export async function preferencesOf(userId: AnyId): Promise<NotificationPreferences> {
  const stored = await NotificationPrefs.findOne({ userId }).lean();
  // `??` keeps a stored false; with `||`, a switch turned off would come back as its default.
  return {
    desktop: stored?.desktop ?? PREF_DEFAULT.desktop,
    sound: stored?.sound ?? PREF_DEFAULT.sound,
    categories: { ...PREF_DEFAULT.categories, ...stored?.categories },
  };
}

export async function changePreferences(
  { userId, userType }: Scope,
  { categories = {}, ...switches }: PreferenceChange,
): Promise<NotificationPreferences> {
  // `{ chat: false }` becomes `categories.chat: false`, which leaves the other categories alone.
  // Setting `categories` as a whole would replace them.
  const categoryPaths = Object.entries(categories).map(
    ([name, isOn]) => [`categories.${name}`, isOn] as const,
  );
  const $set = { userType, ...switches, ...Object.fromEntries(categoryPaths) };
  await retryDuplicate(() => NotificationPrefs.updateOne({ userId }, { $set }, { upsert: true }));
  return preferencesOf(userId);
}
