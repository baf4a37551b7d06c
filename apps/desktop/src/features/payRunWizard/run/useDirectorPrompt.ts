import { useRef, useState } from "react";
import { shouldAskAboutDirectors } from "../../employeeForms/directorPrompt.ts";
import type { Facts } from "../payment/runRow.ts";
import { needsDirectorSettings } from "./selection.ts";

/** The first director of these who has no NI method, unless the user has turned the question off. */
export function directorToAsk(
  employees: readonly Facts[],
  asked: readonly string[] = [],
): string | undefined {
  if (!shouldAskAboutDirectors()) return undefined;
  return employees.find((facts) => needsDirectorSettings(facts) && !asked.includes(facts._id))?._id;
}

interface Options {
  /** A director to ask about at once. */
  initial: string | undefined;
  chosenIds: () => ReadonlySet<string>;
  refresh: () => Promise<readonly Facts[] | null>;
  proceed: () => void;
}

/** Asks about each chosen director without an NI method, once, on the way to step 2. */
export function useDirectorPrompt({ initial, chosenIds, refresh, proceed }: Options) {
  const [directorId, setDirectorId] = useState(initial);
  const asked = useRef<string[]>([]);

  function askNext(chosen: readonly Facts[]) {
    const next = directorToAsk(chosen, asked.current);
    setDirectorId(next);
    if (!next) proceed();
  }

  return {
    directorId,
    start(chosen: readonly Facts[]) {
      asked.current = [];
      askNext(chosen);
    },
    async close(skipOthers: boolean) {
      if (directorId) asked.current.push(directorId);
      setDirectorId(undefined);
      const employees = skipOthers ? null : await refresh();
      const ids = chosenIds();
      askNext(employees?.filter(({ _id }) => ids.has(_id)) ?? []);
    },
  };
}
