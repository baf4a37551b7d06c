/** Where the object store is, and the credentials for it. A missing setting fails the first operation. */
import { AwsClient } from "aws4fetch";
import { type Settings, settings } from "../settings.ts";

const STORAGE_DOMAIN = "r2.cloudflarestorage.com";

const clients = new WeakMap<Settings, AwsClient>();

/** "eu" keeps every object in Europe; empty means the account's default endpoint. */
export function getJurisdiction(): "eu" | "fedramp" | "" {
  const region = settings().R2_REGION.trim().toLowerCase();
  if (["eu", "eeur", "weur"].includes(region)) return "eu";
  return region === "fedramp" ? region : "";
}

export function getEndpoint(): string {
  const { R2_ENDPOINT, R2_ACCOUNT_ID } = settings();
  if (R2_ENDPOINT) return R2_ENDPOINT.replace(/\/+$/u, "");
  if (!R2_ACCOUNT_ID) throw new Error("R2_ACCOUNT_ID env değişkeni tanımlı değil");
  return `https://${[R2_ACCOUNT_ID, getJurisdiction(), STORAGE_DOMAIN].filter(Boolean).join(".")}`;
}

export function getBucketName(): string {
  return settings().R2_BUCKET || "quorvex";
}

/** Signs requests; one for the process. */
export function getR2Client(): AwsClient {
  const current = settings();
  const { R2_ACCESS_KEY_ID: accessKeyId, R2_SECRET_ACCESS_KEY: secretAccessKey } = current;
  const region = (current.R2_ENDPOINT && current.R2_SIGNING_REGION) || "auto";
  if (!accessKeyId || !secretAccessKey) {
    throw new Error("R2_ACCESS_KEY_ID / R2_SECRET_ACCESS_KEY env değişkenleri tanımlı değil");
  }
  const client =
    clients.get(current) ?? new AwsClient({ accessKeyId, secretAccessKey, service: "s3", region });
  clients.set(current, client);
  return client;
}

/** Keeps the slashes: some stores take an encoded one for a part of a name. */
export function encodeKey(key: string): string {
  return key.split("/").map(encodeURIComponent).join("/");
}

/** The bucket is in the path at `R2_ENDPOINT`, and in the host name otherwise. */
export function objectUrl(key: string): URL {
  // URL parsers resolve "." and ".." even when they are percent-encoded.
  if (key.split("/").some((segment) => ["", ".", ".."].includes(segment))) {
    throw new Error("invalid object key");
  }
  const bucketUrl = settings().R2_ENDPOINT
    ? `${getEndpoint()}/${getBucketName()}`
    : getEndpoint().replace("://", `://${getBucketName()}.`);
  return new URL(`${bucketUrl}/${encodeKey(key)}`);
}
