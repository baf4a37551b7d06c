/** Races that a test decides: what usually happens once in a million times happens right here. */
import { vi } from "vitest";

type Write = "insertOne" | "updateOne" | "findOneAndUpdate" | "bulkWrite" | "deleteMany";
type Native = Record<Write, (...args: unknown[]) => Promise<unknown>>;

/** Runs right before the next such write of a model reaches the database. */
export function beforeNext(
  model: { collection: unknown },
  write: Write,
  intrude: () => Promise<unknown>,
): void {
  const collection = model.collection as Native;
  const original = collection[write].bind(collection);
  vi.spyOn(collection, write).mockImplementationOnce(async (...args) => {
    await intrude();
    return original(...args);
  });
}
