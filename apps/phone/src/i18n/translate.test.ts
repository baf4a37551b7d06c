import { expect, test } from "vitest";
import { resources, TRANSLATORS } from "./translate";

test("a value is inserted as it is, and never expanded again", () => {
  expect(TRANSLATORS.en("payslips.hello", { name: "{name} $&" })).toBe("Hello, {name} $&");
  expect(TRANSLATORS.tr("payslips.hello")).toBe("Merhaba, {name}");
});

function shapeOf(tables: Record<string, Record<string, string | readonly string[]>>) {
  const entries = Object.entries(tables).flatMap(([namespace, table]) =>
    Object.entries(table).map(([key, value]) => {
      const texts = [value].flat();
      const placeholders = [...new Set(texts.join().match(/\{\w+\}/gu))].toSorted();
      return [
        `${namespace}.${key}`,
        { placeholders, filled: texts.filter((text) => text.trim()).length },
      ] as const;
    }),
  );
  return Object.fromEntries(entries);
}

test("of the texts of three words or more, only a term of HMRC's is the same in Turkish", () => {
  const textsOf = (language: "en" | "tr") =>
    Object.values(resources[language]).flatMap((table) => Object.values(table).flat());
  const english = new Set<unknown>(textsOf("en"));
  const same = textsOf("tr").filter((text) => english.has(text) && text.split(" ").length > 2);
  expect(same).toEqual(["Class 1A NI"]);
});

test("both languages have the same placeholders, and no text is blank", () => {
  const english = shapeOf(resources.en);
  expect(shapeOf(resources.tr)).toEqual(english);
  expect(Object.entries(english).filter(([, { filled }]) => filled === 0)).toEqual([]);
});
