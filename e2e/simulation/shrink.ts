/** Finds a short story that still fails in the same way, and prints it so that it can become a test case. */
import type { Fault } from "./judgement.ts";
import type { Event, Story } from "./story.ts";

/** Most attempts of one search. Each plays a story. */
const MOST_ATTEMPTS = 60;

const ofPerson = (event: Event, who: number) => "who" in event && event.who === who;

/** The story up to the fault, with nobody else in it. Only the runs are shared. */
function alone({ events, ...story }: Story, { who, payday }: Fault): Story {
  const own = events.filter((event) => !("who" in event) || ofPerson(event, who));
  const groups = own.flatMap((event) =>
    event.kind === "hired" ? event.person.group : event.kind === "paidMonthly" ? "M1" : [],
  );
  return {
    ...story,
    events: own.filter((event) =>
      event.kind === "payday" ? groups.includes(event.group) && event.payday <= payday : true,
    ),
  };
}

/** Drops events, first in large parts and then one by one, while the rest still fails. */
export async function withoutNeedless<One>(
  all: readonly One[],
  stillFails: (events: readonly One[]) => Promise<boolean>,
): Promise<readonly One[]> {
  let shortest = all;
  let attempts = 0;
  for (let size = Math.ceil(all.length / 2); size >= 1; size = Math.floor(size / 2)) {
    for (let at = 0; at < shortest.length && attempts < MOST_ATTEMPTS; attempts += 1) {
      const events = shortest.toSpliced(at, size);
      if (await stillFails(events)) shortest = events;
      else at += size;
    }
  }
  return shortest;
}

/** `stillFails` plays a story and says whether the same fault is in it. */
export async function shrunk(
  story: Story,
  fault: Fault,
  stillFails: (story: Story) => Promise<boolean>,
): Promise<Story> {
  const single = alone(story, fault);
  const start = (await stillFails(single)) ? single : story;
  const events = await withoutNeedless(start.events, (some) =>
    stillFails({ ...start, events: some }),
  );
  return { ...start, events };
}

export function told(
  { seed, employer, themes, events }: Story,
  { who, payday, what, expected, found, warnings }: Fault,
): string {
  const named = warnings.length > 0 ? `; the review said ${warnings.join(", ")}` : "";
  return [
    `Seed ${seed} (${employer}; ${themes.join(", ")}): ${what} of employee ${who} on ${payday}`,
    `  expected ${expected}, found ${found}${named}`,
    ...events.map((event) => `  ${JSON.stringify(event)},`),
  ].join("\n");
}
