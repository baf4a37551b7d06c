import { useEffect, useId, useRef, useState, useSyncExternalStore } from "react";
import { type ConfirmedWrite, endWrite, findArrived, openWrite, sendWrite } from "../api/writes";
import { useT } from "../i18n/language";
import { errorText } from "../lib/errorText";
import { markAllOutdated } from "../lib/queryCache";
import { subscribe } from "../session/keptWork";
import { useBusy } from "./useBusy";

export interface Write<Data> {
  /** Gets the form's id, for a write that the server knows by it. */
  send: (clientId: string) => Promise<Data>;
  onDone?: (data: Data) => unknown;
  /** The failure also shows by `text`. */
  onFailed?: (error: unknown) => unknown;
  /** For a form that can be corrected between two sends: whether the answer has what was sent last. */
  isCurrent?: (data: Data) => boolean;
  /** An earlier version has arrived. Without it, the corrected one is sent again as a new one. */
  onEarlier?: (data: Data) => void;
}

/** What a form has under way, or may have sent without knowing. */
export const useOpenWrite = (formKey: string) =>
  useSyncExternalStore(subscribe, () => openWrite(formKey));

const isRepeat = (data: unknown): boolean =>
  typeof data === "object" && data !== null && "isRepeat" in data;

/** Sends what a screen writes, one at a time. With the key of a kept form, its write outlives the screen. */
export function useWrite(formKey?: string) {
  const t = useT();
  const ownKey = useId();
  const key = formKey ?? ownKey;
  const open = useOpenWrite(key);
  const [failure, setFailure] = useState<unknown>(open?.lost ?? null);
  const [isBusy, runOnce] = useBusy();
  const lastQueued = useRef(Promise.resolve());
  useEffect(() => () => endWrite(ownKey), [ownKey]);

  async function settle<Data>(write: Write<Data>): Promise<void> {
    const result = await sendWrite(key, write.send);
    if (result.end === "failed") {
      setFailure(result.error);
      await write.onFailed?.(result.error);
      return;
    }
    if (result.end === "over") {
      void markAllOutdated();
      // Only a form's person can have ended it.
      if (!formKey && result.answer) await write.onDone?.(result.answer.data);
      return;
    }
    const { data } = result;
    if (!isRepeat(data) || !write.isCurrent || write.isCurrent(data)) await write.onDone?.(data);
    else if (write.onEarlier) write.onEarlier(data);
    else {
      await settle(write);
      void markAllOutdated();
    }
  }

  return {
    isBusy: isBusy || open?.isSending === true,
    run: <Data>(write: Write<Data>): void => {
      if (openWrite(key)?.isSending) return;
      setFailure(null);
      runOnce(() => settle(write));
    },
    /** For choices that count at once: on a slow line an earlier one could arrive last, and stay. */
    queue: <Data>(write: Write<Data>): void => {
      setFailure(null);
      lastQueued.current = lastQueued.current.then(() => settle(write));
    },
    /** True, and done, if an earlier try has arrived. */
    hasArrived: async <Data>(
      write: ConfirmedWrite<Data>,
      { onDone }: Pick<Write<Data>, "onDone">,
    ): Promise<boolean> => {
      const answer = await findArrived(key, write);
      if (answer) await onDone?.(answer);
      return answer !== null;
    },
    failure,
    /** The line for the last failure; "" without one. `codes` has translated lines by code. */
    text: (codes?: Partial<Record<string, string>>): string =>
      failure === null ? "" : errorText(failure, t, codes),
    clearFailure: (): void => setFailure(null),
  };
}

export type Writer = ReturnType<typeof useWrite>;
