import type { PhoneNotificationPrefs as Prefs } from "@quorvex/contracts/phoneEvents";
import { useRef, useState } from "react";
import { getMe, patchMe } from "../../api/me";
import { invalidate } from "../../lib/queryCache";
import type { PrefRow } from "./notificationPrefs";

/** A switch moves at once. The server replaces the whole map, so each save waits for the one before and reads it anew. */
export function useNotificationPrefs(stored: Prefs | undefined) {
  const [saved, setSaved] = useState<Prefs>();
  const [unsaved, setUnsaved] = useState<Prefs[]>([]);
  const [error, setError] = useState<unknown>(null);
  const queue = useRef(Promise.resolve());
  const prefs = Object.assign({}, saved ?? stored, ...unsaved) as Prefs;

  async function save(change: Prefs): Promise<void> {
    try {
      const notificationPrefs = { ...(await getMe()).account.notificationPrefs, ...change };
      setSaved((await patchMe({ notificationPrefs })).account.notificationPrefs);
      invalidate("me");
    } catch (failure) {
      setError(failure);
    }
    setUnsaved((changes) => changes.filter((other) => other !== change));
  }

  function set({ types }: PrefRow, isOn: boolean): void {
    const change = Object.fromEntries(types.map((type) => [type, isOn]));
    setError(null);
    setUnsaved((changes) => [...changes, change]);
    queue.current = queue.current.then(() => save(change));
  }

  const isOn = ({ types }: PrefRow): boolean => types.some((type) => prefs[type] !== false);
  return { isOn, set, error };
}
