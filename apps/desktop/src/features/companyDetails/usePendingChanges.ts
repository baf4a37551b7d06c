import { useState } from "react";

/**
 * Changes that are shown before the server has answered. Each lies over the stored record until
 * its own request ends, so a refusal takes back only its own fields.
 */
export function usePendingChanges<Patch extends object>() {
  const [patches, setPatches] = useState<Patch[]>([]);
  return {
    over: <Stored extends Patch>(stored: Stored) =>
      patches.reduce<Stored>((shown, patch) => ({ ...shown, ...patch }), stored),
    isPending: (field: keyof Patch) => patches.some((patch) => field in patch),
    async during(patch: Patch, save: () => Promise<void>): Promise<void> {
      setPatches((current) => [...current, patch]);
      try {
        await save();
      } finally {
        setPatches((current) => current.filter((other) => other !== patch));
      }
    },
  };
}

/** The answer's values of the patched fields only: its others may be older than another save's. */
export function answeredFields<Answer extends object>(
  patch: object,
  answer: Answer,
): Partial<Answer> {
  const values = new Map<string, unknown>(Object.entries(answer));
  return Object.fromEntries(
    Object.keys(patch).map((field) => [field, values.get(field)]),
  ) as Partial<Answer>;
}
