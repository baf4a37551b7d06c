/** Objects on disk. Each is one file, named by the hash of its path, so no key can leave the folder. */
import { createHash, randomUUID } from "node:crypto";
import { readFile, rename, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";

export interface StoredObject {
  mime: string;
  bytes: Buffer;
}

/** A file holds the content type, a line feed and the bytes. A path is "<bucket>/<key>". */
export class ObjectFolder {
  readonly #dir: string;

  constructor(dir: string) {
    this.#dir = dir;
  }

  #fileOf(path: string): string {
    return join(this.#dir, createHash("sha256").update(path).digest("hex"));
  }

  async read(path: string): Promise<StoredObject | null> {
    try {
      const content = await readFile(this.#fileOf(path));
      const end = content.indexOf("\n");
      return { mime: content.toString("latin1", 0, end), bytes: content.subarray(end + 1) };
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === "ENOENT") return null;
      throw error;
    }
  }

  /** Atomic: a reader gets the old object or the new one. */
  async write(path: string, { mime, bytes }: StoredObject): Promise<void> {
    const temporary = join(this.#dir, `${randomUUID()}.part`);
    await writeFile(temporary, [Buffer.from(`${mime}\n`, "latin1"), bytes]);
    await rename(temporary, this.#fileOf(path));
  }

  async delete(path: string): Promise<void> {
    await rm(this.#fileOf(path), { force: true });
  }
}
