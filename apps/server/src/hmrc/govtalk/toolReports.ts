/** Parses the output of xmllint and of the business rules into errors. */
import type { RuleError, XsdError } from "@quorvex/contracts/rtiCheck";

/** xmllint's summary line for the whole file. */
const CLOSING_LINE = / (?:validates|fails to validate)$/u;

const MAX_UNPARSED_LENGTH = 500;

/** Output in which no error can be found is returned as one error, so that a failure is never empty. */
export function parseXmllintErrors(text: string | null | undefined): XsdError[] {
  const output = text?.trim() ?? "";
  const errors = output
    .split("\n")
    .map((line) => line.trim())
    .filter((line) => line !== "" && !CLOSING_LINE.test(line))
    .map((line) => {
      const [, number, rest = line] = /:(\d+):\s*(.*)/u.exec(line) ?? [];
      const message = rest.replace(/^element /iu, "").trim();
      return number === undefined ? { message } : { line: Number(number), message };
    })
    // A lone "^" points at a column of the line above.
    .filter(({ message }) => message !== "" && message !== "^");
  if (errors.length > 0 || output === "") return errors;
  return [{ message: output.slice(0, MAX_UNPARSED_LENGTH) }];
}

/** One error a line: number, type, location and text, with tabs between. */
export function parseSchematronErrors(text: string | null | undefined): Required<RuleError>[] {
  return (text ?? "")
    .split("\n")
    .filter((line) => line.trim() !== "")
    .map((line) => {
      const [number = "", type = "", location = "", ...message] = line
        .replace(/\r$/u, "")
        .split("\t");
      return { number, type, location, message: message.join("\t").trim() };
    });
}
