/** What the site adds to the main API's view call, and its memory after many views. */
import { execFileSync } from "node:child_process";
import { documentSiteApi } from "@quorvex/contracts/api/documentSite";
import { startSystemWithSite } from "@quorvex/server/test/wholeSystem/systemWithSite";
import { compared, median, type Report, underMb } from "@quorvex/server/bench/report";
import { TEST_VALUES } from "@quorvex/server/test/settings";
import { linkMaker, TOM, tokenOf } from "../test/links.ts";
import { nextAddress } from "../test/visitor.ts";

/**
 * The title of the memory report spells this number out, so the two have to change together.
 */
const VIEWS = 1000;

/** The time until the whole payslip has arrived. */
async function payslipMs(url: string, init: RequestInit): Promise<number> {
  // The clock starts before the request and is read again only after the whole body has been
  // searched.
  const startedAt = performance.now();
  const text = await (await fetch(url, init)).text();
  // An error or another page would be timed just as well, so an answer without this amount ends
  // the run instead of counting as a view.
  if (!text.includes("2,478.24")) throw new Error("the payslip was not shown");
  return performance.now() - startedAt;
}

export default async function benchmark(report: Report) {
  const system = await startSystemWithSite();
  try {
    const url = await (await linkMaker(system)).payslip();
    const token = tokenOf(url);
    const unlocked = await fetch(`${system.site.url}/api/documents/payslip/${token}/unlock`, {
      method: "POST",
      body: JSON.stringify({ method: "ni", value: TOM.ni }),
    });
    // Keeps only the "name=value" pair: "a=b; Path=/" becomes "a=b". The page gets the pair as its
    // cookie, the API call just the value after the "=".
    const cookie = unlocked.headers.get("set-cookie")?.split(";")[0] ?? "";
    const body = JSON.stringify({ token, expectedType: "payslip", grant: cookie.split("=")[1] });
    const asSite = {
      authorization: `Bearer ${TEST_VALUES.PUBLIC_VIEWER_SECRET}`,
      "content-type": "application/json",
    };

    const [callsMs, pagesMs]: [number[], number[]] = [[], []];
    for (let view = 0; view < VIEWS; view += 1) {
      const address = nextAddress();
      const headers = { ...asSite, "x-viewer-ip": address["x-forwarded-for"] };
      // The two requests of a view run one after the other, never together, so a slow spell of the
      // machine tends to fall on both medians.
      callsMs.push(
        await payslipMs(system.apiUrl + documentSiteApi.view.path, {
          method: "POST",
          headers,
          body,
        }),
      );
      pagesMs.push(await payslipMs(url, { headers: { ...address, cookie } }));
    }

    const [callMs, pageMs] = [median(callsMs), median(pagesMs)];
    // Has to run while the site is still up. `ps` prints the resident size in kilobytes, so 204800
    // comes out as 200 MB.
    const residentKb = execFileSync("ps", ["-o", "rss=", "-p", String(system.site.pid)], {
      encoding: "utf8",
    });
    const residentMb = Math.round(Number(residentKb) / 1024);
    report(
      "a payslip: the main API's view call, and the site's page",
      ...compared(callMs, pageMs, 4),
    );
    report("the site's memory after 1,000 views", `${residentMb} MB`, underMb(residentMb, 512));
  } finally {
    await system.stop();
  }
}
