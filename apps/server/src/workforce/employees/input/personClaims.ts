/** Short claims, so that two concurrent saves can't both find that a person isn't stored yet. */
import { randomUUID } from "node:crypto";
import { setTimeout as delay } from "node:timers/promises";
import { isDuplicateKey } from "../../../platform/database/connection.ts";
import { NinoClaims } from "../../../records/workforce/ninoClaims.ts";

/** A claim this old is abandoned: its process is assumed to have died. */
const ABANDONED_MS = 30_000;
const LOOK_AGAIN_MS = 25;
const LONGEST_WAIT_MS = 2_000;

/** False while another request holds the claim. */
async function claim(_id: string, token: string): Promise<boolean> {
  const now = Date.now();
  try {
    await NinoClaims.updateOne(
      { _id, at: { $lt: new Date(now - ABANDONED_MS) } },
      { $set: { token, at: new Date(now) } },
      { upsert: true },
    );
    return true;
  } catch (error) {
    if (isDuplicateKey(error)) return false;
    throw error;
  }
}

async function claimInTurn(
  _id: string,
  token: string,
  giveUpAt = Date.now() + LONGEST_WAIT_MS,
): Promise<boolean> {
  if (await claim(_id, token)) return true;
  if (Date.now() >= giveUpAt) return false;
  await delay(LOOK_AGAIN_MS);
  return claimInTurn(_id, token, giveUpAt);
}

/** Waits for a concurrent save with the same claim, and then runs `save`. Gives `taken` if that takes too long. */
export async function withClaim<T, Taken>(
  _id: string,
  taken: Taken,
  save: () => Promise<T>,
): Promise<T | Taken> {
  const token = randomUUID();
  if (!(await claimInTurn(_id, token))) return taken;
  try {
    return await save();
  } finally {
    await NinoClaims.deleteOne({ _id, token });
  }
}
