/** What one keystroke in the chat's composer costs, with one page of messages loaded and with fifty. */
import type { ChatOverview } from "@quorvex/contracts/chat";
import { compared, median, type Report } from "@quorvex/server/bench/report";
import { numbersUpTo, seedMessages } from "@quorvex/server/test/chat";
import type { ClientWindow } from "../test/window.ts";
import { withClient } from "./withClient.ts";

const PAGE = 40;
const SIZES = [PAGE, 2000];
const KEYSTROKES = 100;
const ROUNDS = 5;

/** Runs in the page: the time from each input event until the page is laid out again. */
function timeKeystrokes(input: HTMLTextAreaElement, count: number): number {
  const started = performance.now();
  for (let key = 0; key < count; key++) {
    Reflect.set(HTMLTextAreaElement.prototype, "value", `Draft ${key}`, input);
    input.dispatchEvent(new Event("input", { bubbles: true }));
    input.getBoundingClientRect();
    // React copies a controlled textarea's value into its content when it renders.
    if (input.textContent !== `Draft ${key}`) throw new Error("the composer didn't render");
  }
  return (performance.now() - started) / count;
}

async function openChat(app: ClientWindow, size: number, lastSeq: number) {
  await app.goto("/my-team?tab=chat");
  const log = app.page.locator("[role=log]");
  for (let loaded = 2 * PAGE; loaded <= size; loaded += PAGE) {
    await log.locator("button").first().dispatchEvent("click");
    await log.getByText(`Message ${lastSeq - loaded + 1}`, { exact: true }).waitFor();
  }
  return app.page.locator("textarea");
}

export default function bench(report: Report): Promise<void> {
  return withClient(async ({ session, open }) => {
    const { data } = await session.api.call<{ data: ChatOverview }>("GET", "/chat/conversations");
    const seqs = numbersUpTo(2100).slice(100);
    await seedMessages({ id: data.me }, data.conversations[0]?.id ?? "", seqs);
    const chats = [];
    for (const size of SIZES) {
      chats.push({
        input: await openChat(await open(), size, 2100),
        times: [] as number[],
      });
    }
    for (let round = 0; round < ROUNDS; round++) {
      for (const { input, times } of chats)
        times.push(await input.evaluate(timeKeystrokes, KEYSTROKES));
    }
    const [small = 0, large = 0] = chats.map(({ times }) => median(times));
    report("a keystroke at 40 messages, and at 2,000", ...compared(small, large, 2));
  });
}
