/** What goes wrong with lines, processes, the mail server and HMRC, one thing after another and often several at a time. */
import { setTimeout as delay } from "node:timers/promises";
import type { Instruction } from "@quorvex/hmrc-stand-in";
import { LISTENING } from "../apiProcess.ts";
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

/** Spares the last running API: a restart is slow on a busy machine, and without an API nobody works. */
const killed: Trouble = ({ processes, apis }, dice) => {
  const victim = processes[dice.between(0, processes.length - 1)];
  const running = apis.filter((api) => LISTENING.test(api.printed()));
  if (running.length === 1 && running[0] === victim) return;
  victim?.end(dice.chance(0.8) ? "SIGKILL" : "SIGTERM");
};

const atMailServer: Trouble = async ({ mail }, dice) => {
  mail.refuse("Not this time.");
  await delay(dice.between(50, 2_500));
  mail.refuse();
};

const atHmrc: Trouble = ({ hmrc }, dice) => hmrc.next(dice.oneOf(BAD_DAYS));

/** The more often one is listed, the more often it happens. */
const TROUBLES: readonly [Trouble, ...Trouble[]] = [
  onLine,
  onLine,
  onLine,
  onLine,
  onLine,
  onLine,
  atHmrc,
  atHmrc,
  atHmrc,
  killed,
  killed,
  atMailServer,
];

/** Until the time is over; afterwards all lines are good, every process runs or starts, and HMRC is well. */
export async function makeTrouble(
  system: TroubledSystem,
  dice: Dice,
  forMs: number,
): Promise<void> {
  const endsAt = Date.now() + forMs;
  const running: unknown[] = [];
  while (Date.now() < endsAt) {
    running.push(dice.oneOf(TROUBLES)(system, dice.another()));
    await delay(dice.between(100, 1_100));
  }
  await Promise.all(running);
  for (const line of system.lines) line.mend();
  system.hmrc.calmDown();
}
