import { createHash, createHmac, pbkdf2Sync, randomBytes, timingSafeEqual } from "node:crypto";
import { DatabaseError } from "../errors.ts";
import { asCount, asText } from "../values/fields.ts";
import type { Document } from "../values/value.ts";

/**
 * Sign-in by SCRAM-SHA-256 (RFC 5802 and 7677): client and server each prove that they know the
 * password without sending it, and the server keeps only what lets it check that proof.
 */
export interface Credentials {
  salt: string;
  iterationCount: number;
  storedKey: string;
  serverKey: string;
}

/** The minimum that the driver accepts. Enough here, because this server is only for development. */
const ITERATIONS = 4096;
const SALT_BYTES = 28;

function hmac(key: Buffer, text: string): Buffer {
  return createHmac("sha256", key).update(text).digest();
}

function sha256(bytes: Buffer): Buffer {
  return createHash("sha256").update(bytes).digest();
}

export function credentialsFor(password: string): Credentials {
  const salt = randomBytes(SALT_BYTES);
  const salted = pbkdf2Sync(password.normalize("NFKC"), salt, ITERATIONS, 32, "sha256");
  return {
    salt: salt.toString("base64"),
    iterationCount: ITERATIONS,
    storedKey: sha256(hmac(salted, "Client Key")).toString("base64"),
    serverKey: hmac(salted, "Server Key").toString("base64"),
  };
}

/** Derives a stable salt for unknown users, so that a client can't find out which users exist. */
const secretForUnknownUsers = randomBytes(32);

function failure(): DatabaseError {
  return new DatabaseError("AuthenticationFailed", "Authentication failed.");
}

/** One sign-in: the client's two messages and the server's answers. */
export class SignIn {
  readonly userName: string;
  /** The server's first answer. */
  readonly challenge: string;
  private readonly clientFirst: string;
  private readonly nonce: string;
  private readonly credentials: Credentials | undefined;

  constructor(message: string, credentialsOf: (userName: string) => Credentials | undefined) {
    const [, clientFirst = "", name = "", clientNonce = ""] =
      /^n,,(n=([^,]+),r=([^,]+))$/.exec(message) ?? [];
    if (clientNonce === "") throw failure();
    this.clientFirst = clientFirst;
    this.userName = name.replaceAll("=2C", ",").replaceAll("=3D", "=");
    this.credentials = credentialsOf(this.userName);
    this.nonce = clientNonce + randomBytes(24).toString("base64");
    const salt =
      this.credentials?.salt ??
      hmac(secretForUnknownUsers, this.userName).subarray(0, SALT_BYTES).toString("base64");
    this.challenge = `r=${this.nonce},s=${salt},i=${ITERATIONS}`;
  }

  /** Checks the client's proof and answers with the server's. */
  finish(message: string): string {
    const [, withoutProof = "", nonce, proofText = ""] =
      /^(c=biws,r=([^,]+)),p=(.+)$/.exec(message) ?? [];
    const proof = Buffer.from(proofText, "base64");
    if (!this.credentials || nonce !== this.nonce || proof.length !== 32) throw failure();
    const exchange = `${this.clientFirst},${this.challenge},${withoutProof}`;
    const storedKey = Buffer.from(this.credentials.storedKey, "base64");
    const signature = hmac(storedKey, exchange);
    const clientKey = Buffer.from(proof.map((byte, i) => byte ^ (signature[i] ?? 0)));
    if (!timingSafeEqual(sha256(clientKey), storedKey)) throw failure();
    const serverKey = Buffer.from(this.credentials.serverKey, "base64");
    return `v=${hmac(serverKey, exchange).toString("base64")}`;
  }
}

export function credentialsFrom(document: Document): Credentials {
  const { salt, iterationCount, storedKey, serverKey } = document;
  return {
    salt: asText("salt", salt),
    iterationCount: asCount("iterationCount", iterationCount),
    storedKey: asText("storedKey", storedKey),
    serverKey: asText("serverKey", serverKey),
  };
}
