/**
 * The checked body with each employee and employment on a line of its own: a schema error names a line only,
 * and so the line says whose error it is.
 */

/** The elements that begin a line; what follows the employees belongs to none of them. */
const UNIT = /<(?:[\w.-]+:)?(Employee|Employment|FinalSubmission)[\s>]/u;
const EVERY_UNIT = new RegExp(UNIT.source, "gu");

export function withLines(body: string): string {
  return body.replace(EVERY_UNIT, "\n$&");
}

/** For each line the employment that it belongs to, as an XPath from the employee on. */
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
