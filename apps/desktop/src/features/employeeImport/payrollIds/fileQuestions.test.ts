import { expect, test } from "vitest";
import type { Matches } from "../core/fields.ts";
import { buildImportRows } from "../core/importRows.ts";
import { parseCsvText } from "../core/parseCsvText.ts";
import { texts } from "../texts.ts";
import { type ChosenAnswers, questionsAbout, shownAnswer, withAnswers } from "./fileQuestions.ts";

function ask(csv: string, matches: Matches, chosen: ChosenAnswers = new Map()) {
  const matched = { ...parseCsvText(csv), matches };
  const questions = questionsAbout(matched, texts.en);
  const table = withAnswers(matched, questions, chosen);
  const rows = buildImportRows(table);
  return {
    table,
    ids: questions.map(({ id }) => id),
    needed: questions.map(({ isNeeded }) => isNeeded?.(rows) ?? true),
    shown: questions.map((question) => shownAnswer(question, chosen)),
  };
}

test("an answer counts only for its column, and only while it is offered", () => {
  const file = "Surname,Pay A,Pay B,Frequency\nPrice,2500,2400,Monthly";
  const matches = { lastName: "Surname", fixedSalary: "Pay A", payrollType: "Frequency" };
  const chosen = new Map(ask(file, matches).ids.map((id) => [id, "own"]));
  const outcome = (changes: Matches) => {
    const { table, shown } = ask(file, { ...matches, ...changes }, chosen);
    return [table.salariesAYear, shown];
  };
  expect(outcome({})).toEqual(["own", ["own"]]);
  expect(outcome({ fixedSalary: "Pay B" })).toEqual([undefined, [undefined]]);
  expect(outcome({ payrollType: undefined })).toEqual([undefined, [undefined]]);
});

test("the usual order of the names is shown as chosen, but isn't taken for the user's answer", () => {
  const file = "Name,NI number,Town\nKate Smith,1,a\nSmith Kate,2,b\nLee Grace,3,c";
  const { table, shown } = ask(file, { firstName: "Name", lastName: "Name" });
  expect([shown, table.nameOrder]).toEqual([["firstName"], undefined]);
});

test.each([
  [["Yılmaz Ahmet", "Kaya Ayşe", "Demir Işıl"], [undefined]],
  [["Price Siân", "Lin Mei", "Hughes Owen"], [undefined]],
  // One known first name says little of the others.
  [["Kate Smith", "Eze Ngozi", "Obi Chidi", "Nwosu Ada", "Okoro Emeka"], [undefined]],
  [["Harry Thomas", "George Scott", "Oliver James"], ["firstName"]],
  // Nobody has to be asked.
  [["Kate Smith", "Tom Evans", "Li Wei"], []],
  [["Ahmet Yılmaz", "Ayşe Kaya", "Işıl Demir"], []],
])("an order of names is chosen only if the names tell it: %j", (names, chosen) => {
  const file = ["Name,DOB,Town", ...names.map((name) => `${name},1/2/1990,Leeds`)].join("\n");
  expect(ask(file, { firstName: "Name", lastName: "Name" }).shown).toEqual(chosen);
});

test.each([
  ["fixedSalary", "32000", false],
  ["hourlyPrice", "14.50", true],
])("37.30 hours are asked about only if the pay depends on them: %s", (key, pay, isNeeded) => {
  const matches = { lastName: "Surname", hoursBand: "Hours", [key]: "Pay" };
  expect(ask(`Surname,Hours,Pay\nPrice,37.30,${pay}`, matches).needed).toEqual([isNeeded]);
});
