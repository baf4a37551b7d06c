/** The commands of docs/operations.md, so that tests run what its reader runs. */
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { ROOT } from "@quorvex/test-kit/buildOnce";

const BLOCK = /^( *)```sh\n([^]*?)^\1```$/gmu;

/** Returns the one block of commands that contains every one of these texts. */
export async function documentedCommands(...texts: readonly string[]): Promise<string> {
  const document = await readFile(join(ROOT, "docs/operations.md"), "utf8");
  const blocks = [...document.matchAll(BLOCK)].map(([, , commands = ""]) => commands);
  const found = blocks.filter((block) => texts.every((text) => block.includes(text)));
  const [block] = found;
  if (!block || found.length > 1) {
    throw new Error(`docs/operations.md has ${found.length} blocks with ${texts.join(" and ")}`);
  }
  return block;
}
