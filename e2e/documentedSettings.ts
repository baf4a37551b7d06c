/** The settings of an installation, written by the very commands that docs/operations.md tells its reader to run. */
import { execFile } from "node:child_process";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { documentedCommands } from "./operationsDocument.ts";

/** The document's files: the first is read by the commands that write the others. */
const ANSWERS = "/root/quorvex.sh";
const SETTINGS = "/etc/quorvex/server.env";

export interface DocumentedSettings {
  /** Holds `server.env` and `site.env`. */
  folder: string;
  remove(): Promise<void>;
}

export async function writeDocumentedSettings(): Promise<DocumentedSettings> {
  const folder = await mkdtemp(join(tmpdir(), "quorvex-settings-"));
  const blocks = await Promise.all(
    [ANSWERS, SETTINGS].map((file) => documentedCommands(`cat > ${file}`)),
  );
  const commands = blocks.map((block) =>
    block.replaceAll(/\/root\/|\/etc\/quorvex\//gu, `${folder}/`),
  );
  await promisify(execFile)("bash", ["-euc", commands.join("\n")]);
  return { folder, remove: () => rm(folder, { recursive: true }) };
}
