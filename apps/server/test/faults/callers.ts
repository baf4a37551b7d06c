/** Ways to call an API that fails now and then. */
import { setTimeout as delay } from "node:timers/promises";
import { type Caller, callerAt } from "../httpCaller.ts";
import type { Secrets } from "../secrets.ts";
import type { Dice } from "./dice.ts";

const LONG_ENOUGH_MS = 15_000;

/** Adds the tokens and NI numbers of every request and response to `secrets`. */
export function recordingCaller(url: string, secrets: Secrets): Caller {
  return async (method, path, call = {}) => {
    const { nicNumber } = (call.body ?? {}) as { nicNumber?: string };
    if (nicNumber) secrets.add("NI number", nicNumber);
    if (call.token) secrets.add("session token", call.token);
    const answer = await callerAt(url)(method, path, call);
    secrets.addFromJson(JSON.stringify(answer.body));
    return answer;
  };
}

/** Hangs up early at times, and repeats a write whose answer it missed. */
export function impatientCaller(
  apis: readonly [{ call: Caller }, ...{ call: Caller }[]],
  dice: Dice,
): Caller {
  return async (method, path, call) => {
    const ask = () => {
      const timeoutMs = dice.chance(0.15) ? dice.between(20, 1_500) : LONG_ENOUGH_MS;
      return dice.oneOf(apis).call(method, path, { ...call, timeoutMs });
    };
    if (method === "GET") return ask();
    const isDoubled = dice.chance(0.1);
    const [first, second] = await Promise.allSettled(isDoubled ? [ask(), ask()] : [ask()]);
    if (first?.status === "fulfilled") return first.value;
    if (second?.status === "fulfilled") return second.value;
    await delay(dice.between(0, 1_000));
    return ask();
  };
}

/** Retries once after a 503. */
export function patientCaller(call: Caller): Caller {
  return async (...request) => {
    const answer = await call(...request);
    if (answer.status !== 503) return answer;
    await delay(2_000);
    return call(...request);
  };
}
