import { createHash } from "node:crypto";

/** What is stored in place of a link's token. */
export function hashToken(token: string): string {
  return createHash("sha256").update(token).digest("hex");
}
