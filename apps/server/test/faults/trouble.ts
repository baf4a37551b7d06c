/** What goes wrong with lines, processes and HMRC, one thing after another and often several at a time. */
import { setTimeout as delay } from "node:timers/promises";
import type { Instruction } from "@quorvex/hmrc-stand-in";
import type { Dice } from "./dice.ts";
import type { TroubledSystem } from "./troubledSystem.ts";

const REJECTED: Instruction = { errors: [{ number: "7801", text: "Not this time." }] };
const BAD_DAYS: readonly [Instruction, ...Instruction[]] = [
  REJECTED,
  REJECTED,
  REJECTED,
  REJECTED,
  { ...REJECTED, answer: "error" },
  { answer: "response" },
  { drop: "before" },
  { drop: "after" },
  { status: 500 },
  { delayMs: 2_000 },
  { on: "token", drop: "before" },
  { on: "token", delayMs: 1_000 },
  { on: "poll", answer: "acknowledgement", times: 3 },
  { on: "poll", drop: "after" },
  { on: "poll", status: 503 },
  { on: "poll", delayMs: 2_000 },
];

type Trouble = (system: TroubledSystem, dice: Dice) => Promise<unknown> | void;

async function onLine({ lines }: TroubledSystem, dice: Dice): Promise<void> {
  const line = lines[dice.between(0, lines.length - 1)];
  const fault = dice.oneOf(["cut", "slow", "silence"] as const);
  if (fault === "slow") line?.slow(dice.between(20, 1_000));
  else line?.[fault]();
  await delay(dice.between(50, 2_500));
  line?.mend();
}

const killed: Trouble = ({ processes }, dice) => {
  const victim = processes[dice.between(0, processes.length - 1)];
  victim?.end(dice.chance(0.8) ? "SIGKILL" : "SIGTERM");
};

const atHmrc: Trouble = ({ hmrc }, dice) => hmrc.next(dice.oneOf(BAD_DAYS));

/** Until the time is over; afterwards all lines are good, every process runs or starts, and HMRC is well. */
export async function makeTrouble(
  system: TroubledSystem,
  dice: Dice,
  forMs: number,
): Promise<void> {
  const endsAt = Date.now() + forMs;
  const running: unknown[] = [];
  while (Date.now() < endsAt) {
    const trouble = dice.oneOf<Trouble>([onLine, onLine, onLine, atHmrc, atHmrc, atHmrc, killed]);
    running.push(trouble(system, dice.another()));
    // eslint-disable-next-line no-await-in-loop
    await delay(dice.between(200, 1_800));
  }
  await Promise.all(running);
  for (const line of system.lines) line.mend();
  system.hmrc.calmDown();
}
