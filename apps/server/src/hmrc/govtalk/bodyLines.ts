/**
 * Puts each employee and employment of the body on its own line. Schema errors give only a line number, which
 * then identifies the employment.
 */

/** The elements that start a line. FinalSubmission is included so that it isn't attributed to an employee. */
const UNIT = /<(?:[\w.-]+:)?(Employee|Employment|FinalSubmission)[\s>]/u;
const EVERY_UNIT = new RegExp(UNIT.source, "gu");

export function withLines(body: string): string {
  return body.replace(EVERY_UNIT, "\n$&");
}

/** For each line, the XPath of its employment, starting at the Employee element. */
export function placesByLine(body: string): (string | undefined)[] {
  let employee = 0;
  let employment = 0;
  let place: string | undefined;
  return body.split("\n").map((line) => {
    const [, unit] = UNIT.exec(line) ?? [];
    if (unit === "Employee") {
      employee += 1;
      employment = 0;
      place = `Employee[${employee}]`;
    } else if (unit === "Employment") {
      employment += 1;
      place = `Employee[${employee}]/Employment[${employment}]`;
    } else if (unit === "FinalSubmission") {
      place = undefined;
    }
    return place;
  });
}
