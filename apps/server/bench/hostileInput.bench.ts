/** How long the text parsers take on input that is built to make them backtrack. */
import { rtiPhone } from "@quorvex/rules/rti/rtiText";
import { sanitizeValue } from "../src/core/access/inputGuards.ts";
import { _maskXml, readAnswer } from "../src/hmrc/rti/transport/readAnswer.ts";
import { tooComplex } from "@quorvex/rules/html/complexity";
import { sanitizeRichHtml } from "../src/platform/htmlSanitiser/htmlSanitize.ts";
import { inMs, type Report } from "./report.ts";
import { elapsedMs } from "./timing.ts";

/**
 * Times each parser on 20,000 and then on 200,000 repeats of a hostile piece, and reports the two
 * times side by side without a limit. The functions in CASES both build the text and parse it, so
 * the building counts towards the time too. The cases run one after another and don't compete for
 * the processor.
 */
const SIZES = [20_000, 200_000] as const;

/** Each takes the number of times that its hostile piece is repeated. */
const CASES: Record<string, (times: number) => unknown> = {
  "a telephone number of spaces": (times) => rtiPhone(`1${" ".repeat(times)}ext`),
  "nested script tags in a request": (times) =>
    sanitizeValue("<scr<script></script>ipt>".repeat(times)),
  "unclosed HTML attributes": (times) => tooComplex('<p a="'.repeat(times)),
  "unclosed CSS comments": (times) => sanitizeRichHtml(`<style>${"/*".repeat(times)}</style>`),
  "unclosed tags in HMRC's response": (times) => readAnswer("<Error><".repeat(times)),
  "unclosed tags in a logged message": (times) => _maskXml("<Value".repeat(times)),
};

export default async function benchHostileInput(report: Report): Promise<void> {
  for (const [name, parse] of Object.entries(CASES)) {
    const small = await elapsedMs(() => parse(SIZES[0]));
    const large = await elapsedMs(() => parse(SIZES[1]));
    // A parser that goes through the text once needs about ten times as long for the second size.
    // One that reads the rest again from each piece needs about a hundred times as long.
    report(`${name}, 20,000 and 200,000 times`, `${inMs(small)}, ${inMs(large)}`);
  }
}
