/** A refusal that is neither returned nor sent lets the handler go on. The compiler allows that, so its types are asked. */
import { join, relative } from "node:path";
import {
  type Node,
  isAwaitExpression,
  isCallExpression,
  isExpressionStatement,
} from "typescript/ast";
import { API, type Checker, type Type } from "typescript/sync";
import { expect, test } from "vitest";

const SERVER = join(import.meta.dirname, "../../..");
const SAMPLE = join(import.meta.dirname, "sample.ts");

/** A file that exists only for this test. Its first two calls are the fault. */
const SAMPLE_TEXT = `
import { type Refused, refusedByCode } from "./refused.ts";

type Outcome = Refused | string;
const step = async (): Promise<Outcome> => refusedByCode(404, "NONE");

export async function sample(seen: Map<string, Refused>): Promise<Outcome> {
  refusedByCode(403, "NOT_YOURS");
  await step();
  seen.set("", refusedByCode(404, "NONE"));
  return step();
}
`;

/** The calls whose result nobody uses. */
function unusedCalls(node: Node): Node[] {
  const calls: Node[] = [];
  const visit = (inner: Node): void => {
    if (isExpressionStatement(inner)) {
      const { expression } = inner;
      if (isCallExpression(isAwaitExpression(expression) ? expression.expression : expression)) {
        calls.push(expression);
      }
    }
    inner.forEachChild(visit);
  };
  visit(node);
  return calls;
}

function mayBeRefused(type: Type, checker: Checker): boolean {
  const result = checker.getAwaitedType(type) ?? type;
  const parts = result.isUnionType() ? result.getTypes() : [result];
  return parts.some((part) => part.getSymbol()?.name === "Refused");
}

test("no refusal is made and then ignored", { timeout: 300_000 }, () => {
  using api = new API({ cwd: SERVER });
  const config = join(SERVER, "tsconfig.json");
  const { program, checker } = api
    .createSnapshot({
      openProjects: [config],
      fileSystem: { kind: "layer", files: { [SAMPLE]: SAMPLE_TEXT } },
    })
    .getConfiguredProject(config)!;
  const ignored = program
    .getSourceFileNames()
    .filter((name) => name.startsWith(join(SERVER, "src")) && !name.endsWith(".test.ts"))
    .flatMap((name) => {
      const file = program.getSourceFile(name)!;
      const calls = unusedCalls(file);
      const types = calls.length > 0 ? checker.getTypeAtLocation(calls) : [];
      return calls
        .filter((_, index) => mayBeRefused(types[index]!, checker))
        .map((call) => `${relative(SERVER, name)}: ${call.getText(file)}`);
    });
  const sample = relative(SERVER, SAMPLE);
  expect(ignored).toEqual([
    `${sample}: refusedByCode(403, "NOT_YOURS")`,
    `${sample}: await step()`,
  ]);
});
