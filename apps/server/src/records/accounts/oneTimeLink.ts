/** Fields shared by all one-time links. Only the token's digest is stored, never the token. */
import type { SchemaDefinition } from "mongoose";

export interface OneTimeLink {
  /** SHA-256 in hexadecimal. */
  tokenHash: string;
  expiresAt: Date;
  usedAt: Date | null;
  /** Ended by a newer link, or because its purpose was reached another way. */
  invalidatedAt: Date | null;
  /** The IP address that requested the link. */
  requestIp: string;
  createdAt: Date;
}

export const oneTimeLinkFields = {
  tokenHash: { type: String, required: true, unique: true },
  expiresAt: { type: Date, required: true, index: true },
  usedAt: { type: Date, default: null },
  invalidatedAt: { type: Date, default: null },
  requestIp: { type: String, default: "" },
  createdAt: { type: Date, default: Date.now },
} satisfies SchemaDefinition<OneTimeLink>;
