import { expect, test, vi } from "vitest";
import { notice, toast } from "./toast.ts";

const shown = vi.hoisted(() => vi.fn<(content: unknown, options: { autoClose: number }) => void>());
vi.mock("react-toastify/unstyled", () => ({ toast: shown }));

test("a toast stays until its text can have been read", () => {
  const long = "Close the run. ".repeat(20);
  toast.success("Saved");
  toast.error(long);
  toast.error(long, { durationMs: 5000 });
  toast.error("Not saved", { durationMs: 5000 });
  // Several of these can lie over a form.
  notice.info(long);
  expect(shown.mock.calls.map(([, { autoClose }]) => autoClose)).toEqual([
    3000, 18_000, 18_000, 5000, 3500,
  ]);
});
