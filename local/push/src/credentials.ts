/** Generates signing keys for APNs and FCM, in the file formats that the worker reads. */
import { createPublicKey, generateKeyPairSync, type KeyObject } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/**
 * The worker gets both values through `pushSettings`, and `Providers` expects `teamId` as the
 * issuer of its tokens, so both sides must take them from here.
 */
export const APPLE = { keyId: "STANDINKEY", teamId: "STANDINTEAM" };
export const CLIENT_EMAIL = "push@stand-in.example";

export interface PublicKeys {
  apns: KeyObject;
  fcm: KeyObject;
}

export function keyFilesIn(dir: string): Record<keyof PublicKeys, string> {
  return { apns: join(dir, "apns.pem"), fcm: join(dir, "service-account.json") };
}

const pemOf = ({ privateKey }: { privateKey: KeyObject }): string =>
  String(privateKey.export({ type: "pkcs8", format: "pem" }));

/** Creates the key files if they don't exist yet. */
export function openCredentials(dir: string): PublicKeys {
  const files = keyFilesIn(dir);
  // The FCM file is written last, so finding it means that the APNs key was written before it.
  // Existing keys are kept, and a worker that has loaded them can go on signing after a restart.
  if (!existsSync(files.fcm)) {
    mkdirSync(dir, { recursive: true });
    writeFileSync(files.apns, pemOf(generateKeyPairSync("ec", { namedCurve: "P-256" })), {
      mode: 0o600,
    });
    const account = {
      client_email: CLIENT_EMAIL,
      private_key: pemOf(generateKeyPairSync("rsa", { modulusLength: 2048 })),
    };
    writeFileSync(files.fcm, JSON.stringify(account), { mode: 0o600 });
  }
  const account = JSON.parse(readFileSync(files.fcm, "utf8")) as { private_key: string };
  // Only private keys are on disk; `createPublicKey` derives the public halves from them.
  return {
    apns: createPublicKey(readFileSync(files.apns)),
    fcm: createPublicKey(account.private_key),
  };
}
