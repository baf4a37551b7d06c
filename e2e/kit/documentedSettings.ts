/** The settings of an installation, written by the very commands that docs/operations.md tells its reader to run. */
import { execFile } from "node:child_process";
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { ROOT } from "./cache.ts";

/** The document's files: the first is read by the commands that write the others. */
const ANSWERS = "/root/quorvex.sh";
const SETTINGS = "/etc/quorvex/server.env";

export interface DocumentedSettings {
  /** Holds `server.env` and `site.env`. */
  folder: string;
  remove(): Promise<void>;
}

export async function writeDocumentedSettings(): Promise<DocumentedSettings> {
  const document = await readFile(join(ROOT, "docs/operations.md"), "utf8");
  const blocks = [...document.matchAll(/^```sh\n([^]*?)^```$/gmu)].map(
    ([, commands = ""]) => commands,
  );
  const folder = await mkdtemp(join(tmpdir(), "quorvex-settings-"));
  const commands = [ANSWERS, SETTINGS].map((file) => {
    const block = blocks.find((text) => text.includes(`cat > ${file}`));
    if (!block) throw new Error(`docs/operations.md has no commands that write ${file}`);
    return block.replaceAll(/\/root\/|\/etc\/quorvex\//gu, `${folder}/`);
  });
  await promisify(execFile)("bash", ["-euc", commands.join("\n")]);
  return { folder, remove: () => rm(folder, { recursive: true }) };
}
