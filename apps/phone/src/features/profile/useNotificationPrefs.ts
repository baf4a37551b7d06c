import type { PhoneNotificationPrefs as Prefs } from "@quorvex/contracts/phoneEvents";
import { useState } from "react";
import { getMe, patchMe } from "../../api/me";
import { useWrite } from "../../hooks/useWrite";
import { invalidate } from "../../lib/queryCache";
import { type Pref, typesOf } from "./notificationPrefs";

/** A switch moves at once. The server replaces the whole map, so each save waits for the one before and reads it anew. */
export function useNotificationPrefs(stored: Prefs | undefined) {
  const [saved, setSaved] = useState<Prefs>();
  const [unsaved, setUnsaved] = useState<Prefs[]>([]);
  const { queue, failure } = useWrite();
  const prefs = Object.assign({}, saved ?? stored, ...unsaved) as Prefs;

  function set(pref: Pref, isOn: boolean): void {
    const change = Object.fromEntries(typesOf(pref).map((type) => [type, isOn]));
    const settle = (): void => setUnsaved((changes) => changes.filter((other) => other !== change));
    setUnsaved((changes) => [...changes, change]);
    queue({
      send: async () =>
        patchMe({
          notificationPrefs: { ...(await getMe()).account.notificationPrefs, ...change },
        }),
      onDone({ account }) {
        setSaved(account.notificationPrefs);
        invalidate("me");
        settle();
      },
      onFailed() {
        // The account was read again, and shows whether the change has arrived.
        setSaved(undefined);
        settle();
      },
    });
  }

  const isOn = (pref: Pref): boolean => typesOf(pref).some((type) => prefs[type] !== false);
  return { isOn, set, error: failure };
}
