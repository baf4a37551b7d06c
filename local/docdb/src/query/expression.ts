/*
 * Compiles a query expression once into nested closures, which then run for each scope without
 * further parsing. Compilation picks a route by the shape of the source: path, array, plain
 * document or operator call, and an operator is sought first among those that control their own
 * evaluation, then among positional and named ones. Malformed operator calls throw while
 * compiling, whereas undefined variables and values of the wrong type throw during evaluation. A
 * missing value travels as `undefined`, and the construct that receives it decides whether it
 * becomes null or is left out.
 */
import { DatabaseError } from "../errors.ts";
import { pathFrom, valueAt } from "../values/paths.ts";
import { type Document, isDocument, isMissingOrNull, type Value } from "../values/value.ts";
import { isTrue, namedOperators, type Operator, operators } from "./functions.ts";

/** The context in which an expression is evaluated: a document, and the values of `$$name` variables. */
export interface Scope {
  document: Document;
  /**
   * Keyed by the name without its dollars, so `$$value` reads `variables.value`.
   */
  variables: Document;
}
export type Expression = (scope: Scope) => Value;

/**
 * Compiles an expression to a function: `"$salary"` reads a field, `{$add: ["$salary", 1]}` calls an
 * operator, and anything else is a literal.
 */
export function compileExpression(source: Value): Expression {
  if (typeof source === "string" && source.startsWith("$")) return compilePath(source);
  if (Array.isArray(source)) {
    const items = source.map(compileExpression);
    // Items keep their positions, so a missing one becomes null: `["$a", 1]` gives `[null, 1]` for
    // a document without `a`.
    return (scope) => items.map((item) => item(scope) ?? null);
  }
  if (!isDocument(source)) return () => source;
  const names = Object.keys(source);
  // An empty document has no first name, so it goes on to compileFields and evaluates to an empty
  // document.
  const [first = ""] = names;
  if (!first.startsWith("$")) return compileFields(source);
  if (names.length > 1) {
    throw new DatabaseError(
      15983,
      `An object representing an expression must have exactly one field, not ${names.join(", ")}`,
    );
  }
  return compileOperator(first, source[first]);
}

function compilePath(source: string): Expression {
  if (!source.startsWith("$$")) {
    const path = pathFrom(source.slice(1));
    return ({ document }) => valueAt(document, path);
  }
  const [name = "", ...path] = pathFrom(source.slice(2));
  // Tested before the variables, so a variable named ROOT can't take the document's place.
  if (name === "ROOT") return ({ document }) => valueAt(document, path);
  // Yields a missing value, which compileFields leaves out. A `$cond` with this as one branch thus
  // drops its field conditionally.
  if (name === "REMOVE") return () => undefined;
  // Variables are looked up during evaluation, so an undefined one in a branch that isn't taken
  // doesn't throw. The own-property test also tells a variable whose value is missing from one
  // that was not set.
  return ({ variables }) => {
    if (Object.hasOwn(variables, name)) return valueAt(variables[name], path);
    throw new DatabaseError(17276, `Use of undefined variable: ${name}`);
  };
}

function compileFields(source: Document): (scope: Scope) => Document {
  const fields = Object.keys(source).map(
    (name) => [name, compileExpression(source[name])] as const,
  );
  return (scope) => {
    const document: Document = {};
    for (const [name, expression] of fields) {
      const value = expression(scope);
      // Missing values are dropped but null is kept: `{a: "$x", b: null}` gives `{b: null}` for a
      // document without `x`.
      if (value !== undefined) document[name] = value;
    }
    return document;
  };
}

/** Operators that receive their argument unevaluated. */
const special: Record<string, (argument: Value) => Expression> = {
  $literal: (argument) => () => argument,

  $and: (argument) => {
    const conditions = listOf(argument).map(compileExpression);
    // Stops at the first condition that isn't true, so later ones are neither evaluated nor able
    // to throw. An empty list gives true, and in `$or` false.
    return (scope) => conditions.every((condition) => isTrue(condition(scope)));
  },

  $or: (argument) => {
    const conditions = listOf(argument).map(compileExpression);
    return (scope) => conditions.some((condition) => isTrue(condition(scope)));
  },

  $cond: (argument) => {
    const branches = isDocument(argument)
      ? [argument["if"], argument["then"], argument["else"]]
      : listOf(argument);
    checkCount("$cond", branches, 3, 3);
    const [condition, whenTrue, whenFalse] = branches.map(compileExpression) as [
      Expression,
      Expression,
      Expression,
    ];
    // Only the chosen branch is evaluated, which is why `$cond` can't be an ordinary operator.
    return (scope) => (isTrue(condition(scope)) ? whenTrue : whenFalse)(scope);
  },

  $ifNull: (argument) => {
    const candidates = listOf(argument).map(compileExpression);
    return (scope) => {
      let value: Value;
      for (const candidate of candidates) {
        value = candidate(scope);
        if (!isMissingOrNull(value)) break;
      }
      // If no candidate is present, this is the last one's value, which may be null or missing.
      return value;
    };
  },

  $map: (argument) => {
    const { input, as, body } = loop("$map", argument, "in");
    return (scope) =>
      input(scope)?.map((item) => body(withVariables(scope, { [as]: item })) ?? null) ?? null;
  },

  $filter: (argument) => {
    const { input, as, body } = loop("$filter", argument, "cond");
    return (scope) =>
      input(scope)?.filter((item) => isTrue(body(withVariables(scope, { [as]: item })))) ?? null;
  },

  $reduce: (argument) => {
    const { input, body, options } = loop("$reduce", argument, "in");
    // Evaluated in the outer scope, before this loop's `value` and `this` are set.
    const initial = compileExpression(options["initialValue"]);
    return (scope) => {
      const items = input(scope);
      if (!items) return null;
      let value = initial(scope);
      // With items 1, 2, 3, initial value 0 and body `{$add: ["$$value", "$$this"]}`, the value
      // goes 0, 1, 3, 6. An empty array leaves the initial value.
      for (const item of items) value = body(withVariables(scope, { value, this: item }));
      return value;
    };
  },
};

function compileOperator(name: string, argument: Value): Expression {
  const compileSpecial = Object.hasOwn(special, name) ? special[name] : undefined;
  if (compileSpecial) return compileSpecial(argument);

  const operator = operators.get(name);
  if (operator) {
    // An array here is the list of arguments, so an array meant as one argument needs its own
    // brackets: `{$size: [[1, 2]]}` gives 2, while `{$size: [1, 2]}` fails the count check.
    const values = listOf(argument);
    checkCount(name, values, operator.minimum, operator.maximum);
    return callWith(operator, values.map(compileExpression));
  }

  const named = namedOperators.get(name);
  if (!named) {
    throw new DatabaseError("InvalidPipelineOperator", `Unrecognized expression '${name}'`);
  }
  if (!isDocument(argument)) {
    throw new DatabaseError(18629, `${name} only supports an object as its argument`);
  }
  const unknown = Object.keys(argument).find((option) => !named.options.includes(option));
  if (unknown !== undefined) {
    throw new DatabaseError(18534, `Unrecognized argument to ${name}: ${unknown}`);
  }
  // Options that evaluate to a missing value are absent from the document passed to `call`, so the
  // defaults in its parameter list apply to them.
  const options = compileFields(argument);
  return (scope) => named.call(options(scope));
}

function callWith({ call }: Operator, values: Expression[]): Expression {
  const [first, second] = values;
  // Two arguments are passed directly, which saves building an array for each evaluation. The
  // result is the same as below.
  if (first && second && values.length === 2) return (scope) => call(first(scope), second(scope));
  return (scope) => call(...values.map((value) => value(scope)));
}

/** A single argument may be given without the brackets of a list. */
function listOf(argument: Value): Value[] {
  return Array.isArray(argument) ? argument : [argument];
}

function checkCount(name: string, values: Value[], minimum: number, maximum: number): void {
  if (values.length >= minimum && values.length <= maximum) return;
  const expected =
    minimum === maximum
      ? `exactly ${minimum}`
      : `at least ${minimum} arguments, and at most ${maximum}`;
  throw new DatabaseError(
    16020,
    `Expression ${name} takes ${expected} arguments. ${values.length} were passed in.`,
  );
}

function withVariables({ document, variables }: Scope, more: Document): Scope {
  // Copies the variables, so the outer scope stays unchanged and nested loops still see its names.
  // A new variable hides an outer one of the same name.
  return { document, variables: { ...variables, ...more } };
}

/** Parses the options shared by operators that iterate over an array: input, item variable and body. */
function loop(name: string, argument: Value, bodyName: string) {
  if (!isDocument(argument) || !("input" in argument) || !(bodyName in argument)) {
    throw new DatabaseError(16879, `Missing 'input' or '${bodyName}' parameter to ${name}`);
  }
  const input = compileExpression(argument["input"]);
  const as = argument["as"];
  return {
    options: argument,
    as: typeof as === "string" ? as : "this",
    body: compileExpression(argument[bodyName]),
    /** The array to iterate over, or undefined if it is null or missing. */
    input: (scope: Scope): Value[] | undefined => {
      // Only the presence of the option is checked while compiling; its value is known per scope,
      // so a wrong type throws here.
      const items = input(scope);
      if (isMissingOrNull(items)) return undefined;
      if (!Array.isArray(items))
        throw new DatabaseError(16883, `input to ${name} must be an array`);
      return items;
    },
  };
}
