/** Forces a race by running a competing write at a chosen point. */
import { vi } from "vitest";

type Write =
  | "insertOne"
  | "updateOne"
  | "updateMany"
  | "findOneAndUpdate"
  | "bulkWrite"
  | "deleteMany";
type Native = Record<Write, (...args: unknown[]) => Promise<unknown>>;

/** Runs `competing` just before the model's next `write` reaches the database. */
export function beforeNext(
  model: { collection: unknown },
  write: Write,
  competing: () => Promise<unknown>,
): void {
  const collection = model.collection as Native;
  const original = collection[write].bind(collection);
  vi.spyOn(collection, write).mockImplementationOnce(async (...args) => {
    await competing();
    return original(...args);
  });
}
