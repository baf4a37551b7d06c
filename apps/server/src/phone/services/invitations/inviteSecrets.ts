/** The tokens in invitation links and the codes in invitation letters. Only their hashes are stored. */
import { createHash, createHmac, randomBytes, randomInt, timingSafeEqual } from "node:crypto";
import { CODE_LEN } from "@quorvex/contracts/phoneAccess";
import { chunksOf } from "../../../platform/chunks.ts";
import { hmacKey } from "../../../platform/mobileNino.ts";
import { hashCode } from "../../../platform/passwordHash.ts";
import type { MobileInviteGroup } from "../../../records/phone/mobileInviteGroups.ts";

/** 32 bytes in base64url. */
export const TOKEN_RE = /^[\w-]{43}$/u;
/** No I, O, 0 or 1, which are easily misread on paper. Twelve characters give 60 bits. */
const CODE_ALPHABET = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
/** 32 bits tell the letters apart, but are too few to confirm a guess: that still takes scrypt. */
const LOOKUP_HEX_LENGTH = 8;

type StoredCode = Pick<MobileInviteGroup, "codeHash" | "codeSalt" | "codeLookup">;

export function hashToken(token: string): string {
  return createHash("sha256").update(token).digest("hex");
}

export function newToken(): string {
  return randomBytes(32).toString("base64url");
}

/** Hyphens, spaces and letter case never matter. */
export function normCode(typed: unknown): string {
  return typeof typed === "string" ? typed.replaceAll(/[^A-Za-z\d]/gu, "").toUpperCase() : "";
}

function lookupOf(code: string, key: string | null): string {
  return createHmac("sha256", key ?? "")
    .update(`invite-code:${code}`)
    .digest("hex")
    .slice(0, LOOKUP_HEX_LENGTH);
}

/** The code's `codeLookup`, and the one that it has in a letter printed before a key was configured. */
export function lookupsOf(code: string): string[] {
  return [lookupOf(code, hmacKey()), lookupOf(code, null)];
}

/** `printed` looks like "K7QM-2XRD-9WFA". */
export async function newLetterCode(): Promise<{ printed: string; stored: StoredCode }> {
  const characters = Array.from(
    { length: CODE_LEN },
    () => CODE_ALPHABET[randomInt(CODE_ALPHABET.length)],
  );
  const code = characters.join("");
  const codeSalt = randomBytes(16).toString("hex");
  const codeHash = (await hashCode(code, codeSalt, 32)).toString("hex");
  return {
    printed: chunksOf(characters, 4)
      .map((group) => group.join(""))
      .join("-"),
    stored: { codeHash, codeSalt, codeLookup: lookupOf(code, hmacKey()) },
  };
}

export async function isCodeOf({ codeHash, codeSalt }: StoredCode, code: string): Promise<boolean> {
  if (!codeHash || !codeSalt) return false;
  const expected = Buffer.from(codeHash, "hex");
  return timingSafeEqual(await hashCode(code, codeSalt, expected.length), expected);
}
