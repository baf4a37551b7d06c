import type { ImportRowPreview } from "@quorvex/contracts/api/employees";
import { expect, test } from "vitest";
import {
  countStartedEarlier,
  hasNobodyNew,
  importJob,
  knownIds,
  planIds,
  recentStarters,
  withAutomaticIds,
  withKnownPeople,
  withoutOtherLines,
} from "./idPlan.ts";
import { withPreview } from "./withPreview.ts";
import { texts } from "../texts.ts";
import { autoMatchHeaders } from "../core/headers.ts";
import { buildImportRows } from "../core/importRows.ts";
import type { Corrections } from "../core/matchedTable.ts";
import { refusedRowsToCsv } from "../core/refusedRows.ts";
import { parseCsvText } from "../core/parseCsvText.ts";
import type { ImportTable } from "../core/table.ts";

const today = "2026-10-26";

function rowsOf(table: ImportTable, corrections?: Corrections) {
  const matches = autoMatchHeaders(table.headers);
  return buildImportRows({ ...table, matches, idColumn: matches.payrollId, corrections });
}

test("the payroll-ID plan finds each problem and numbers the new rows in order", () => {
  const rows = rowsOf(
    parseCsvText(
      "payId,ad,ni,starterType\nHD-1,a\nhd01,b\nŞ1,c\n9,d\n,e,AB1\n,f\n,g\n,h\nX,i,,A\n1.2E+05,j",
    ),
  );
  const owner = { name: "Tom", status: "inactive", left: true, payrollId: "009" } as const;
  const known = knownIds([
    {
      ids: [{ id: "9", ok: false, reason: "taken", owner }],
      existingNi: { AB1: { name: "e", payrollId: "77" } },
    },
  ]);
  const choices = {
    isExisting: (index: number) => [7, 8].includes(index),
    numbersMissing: true,
    included: new Map(),
    today,
  };
  const plan = withAutomaticIds(planIds(rows, choices, known, texts.en), ["N1", "N2"]);
  expect(plan.map(({ finalId, issues }) => issues[0] ?? finalId)).toEqual([
    "same ID twice in the file",
    "same ID twice in the file",
    "HMRC does not accept: Ş",
    "used by: Tom (left)",
    "77",
    "N1",
    "N2",
    "ID required (as in the previous software)",
    "X",
    "1.2E+05",
  ]);
  expect(plan[9]?.warnings).toHaveLength(1);
  const { prepared, skippedRows, refusedRows } = importJob(plan, undefined, false, texts.en);
  expect(skippedRows).toEqual([{ key: 4, name: "e", payrollId: "77", leftOut: "here" }]);
  expect(refusedRows?.map(({ key }) => key)).toEqual([0, 1, 2, 3, 7]);
  expect(prepared[2]?.payload).toEqual({
    firstName: "i",
    starter: { source: "existing", declaration: "", p45: {} },
    payrollIdMode: "manual",
    payrollId: "X",
  });
});

test("a new employee's starter statement arrives, with its tax code unless the file has one", () => {
  const lines = ["A,", "B,", "C,", "B,1100L", ",1257L", "A,"].map(
    (cells) => `Low,24/08/2026,${cells}`,
  );
  const text = ["Surname,Start date,Starter declaration,Tax code", ...lines, "Low,,B,"].join("\n");
  const isExisting = (index: number) => index === 5;
  const choices = { isExisting, numbersMissing: true, included: new Map(), today };
  const rows = rowsOf(parseCsvText(text)).map((row) => ({ ...row, fileId: `P${row.index}` }));
  const plan = planIds(rows, choices, knownIds([]), texts.en);
  const { prepared } = importJob(plan, undefined, false, texts.en);
  const found = prepared.map(({ payload }) => {
    const { starter, starterType, taxCode, basisNonCumulative } = payload;
    return [starter?.source, starter?.declaration ?? starterType, taxCode, basisNonCumulative];
  });
  expect(found).toEqual([
    ["checklist", "A", "1257L", false],
    ["checklist", "B", "1257L", true],
    ["checklist", "C", "BR", false],
    ["checklist", "B", "1100L", undefined],
    [undefined, undefined, "1257L", undefined],
    ["existing", "", undefined, undefined],
    // HMRC needs the start date, too.
    [undefined, "B", undefined, undefined],
  ]);
});

test("whoever started just before the move may not be known to HMRC", () => {
  const people = [
    "Low,05/10/2026,M",
    "Hay,05/10/2026,W",
    "Fox,20/10/2026,W",
    "Ray,01/11/2026,",
    "Elm,,M",
  ];
  const text = ["Surname,Started,Freq", "Ash,01/09/2026,M", ...people].join("\n");
  const recent = (isMoving: boolean) => {
    const choices = {
      isExisting: () => isMoving,
      numbersMissing: true,
      included: new Map(),
      today,
    };
    const plan = planIds(rowsOf(parseCsvText(text)), choices, knownIds([]), texts.en);
    return recentStarters(plan, today).map(({ name }) => name);
  };
  expect([recent(false), recent(true)]).toEqual([[], ["Low", "Fox", "Ray"]]);
});

test("new employees who started in an earlier tax year are counted", () => {
  const text = "Surname,Started\nLow,01/09/2019\nHay,05/04/2026\nFox,06/04/2026\nRay,";
  const count = (isMoving: boolean) => {
    const choices = {
      isExisting: () => isMoving,
      numbersMissing: true,
      included: new Map(),
      today,
    };
    const plan = planIds(rowsOf(parseCsvText(text)), choices, knownIds([]), texts.en);
    return countStartedEarlier(plan, "2026-10-26");
  };
  expect([count(false), count(true)]).toEqual([2, 0]);
});

test("a line above people is no person, and a person without details is one", () => {
  const text = [
    "Name,DOB,Freq,Salary",
    "Baby Room",
    "Ann Low,1/2/1990,M,24000",
    "Tom Hay",
    "KITCHEN / office",
    "Bea Fox,1/2/1990,M,24000",
    "Cy Ray,1/2/1990,M,24000",
    "Priya Nair",
  ].join("\n");
  const choices = { isExisting: () => false, numbersMissing: true, included: new Map(), today };
  const plan = planIds(rowsOf(parseCsvText(text)), choices, knownIds([]), texts.en);
  const people = plan.filter(({ leftOut }) => !leftOut);
  expect(people.map(({ rowNumber }) => rowNumber)).toEqual([3, 4, 6, 7, 8]);
});

test("whoever stands below a heading for leavers is named, up to the next heading", () => {
  const text = "payId,Surname,ni\n1,Low,A\nLEAVERS 2026,,\n2,Hay,B\n3,Fox,C\nKitchen,,\n4,Ray,D";
  const choices = { isExisting: () => true, numbersMissing: false, included: new Map(), today };
  const plan = planIds(rowsOf(parseCsvText(text)), choices, knownIds([]), texts.en);
  const below = texts.en("idStep.warnings.belowLeavers", { heading: "LEAVERS 2026" });
  const named = plan.filter(({ warnings }) => warnings.includes(below));
  expect(named.map(({ fileId }) => fileId)).toEqual(["2", "3"]);
  // Nothing is said of the headings themselves.
  expect(withoutOtherLines(plan).map(({ fileId }) => fileId)).toEqual(["1", "2", "3", "4"]);
});

test("a line above people and a total aren't listed with them, but a row without a name is", () => {
  const people = ["Ann Low,AB123456A,24000", "Holy Trinity,,", "Tom Hay,AB123457A,24000"];
  const others = [",,30000,Cook,LS1 4AP", "Total,,78000"];
  const text = ["Name,ni,Salary,Job,Postcode", "KITCHEN,,", ...people, ...others].join("\n");
  const choices = { isExisting: () => false, numbersMissing: true, included: new Map(), today };
  const plan = planIds(rowsOf(parseCsvText(text)), choices, knownIds([]), texts.en);
  expect(withoutOtherLines(plan).map(({ name }) => name)).toEqual(["Ann Low", "Tom Hay", "#6"]);
});

test.each<[string[], string[]]>([
  [["7", "1234"], []],
  // The column's format shows four digits.
  [["0017", "1234"], []],
  [["0017", "8"], ["8"]],
  [["0017", "1.2E+05"], ["1.2E+05"]],
  // Excel keeps the zeros of a text.
  [["'0017", "1234", "8"], ["8"]],
])("of the numbers %j, zeros may be missing in %j", (ids, doubtful) => {
  const cellTypes = ids.map((id) => [id.startsWith("'") ? "s" : "n"]);
  const table = { ...parseCsvText(["payId", ...ids].join("\n")), cellTypes };
  const choices = { isExisting: () => true, numbersMissing: false, included: new Map(), today };
  const plan = planIds(rowsOf(table), choices, knownIds([]), texts.en);
  const numeric = texts.en("idStep.warnings.numeric");
  const warned = plan.filter(({ warnings }) => warnings.includes(numeric));
  expect(warned.map(({ fileId }) => fileId)).toEqual(doubtful);
});

test("whoever is here already is left out, and a new rate of pay in the file is named", () => {
  const rows = rowsOf(parseCsvText("ad,soyad,ni,Rate\nAnn,Low,AB1,13.71\nBen,Hay,AB2,14"));
  const here = (pounds: number) => ({ name: "", payrollId: "", pay: { isHourly: true, pounds } });
  const known = knownIds([{ ids: [], existingNi: { AB1: here(10.85), AB2: here(14) } }]);
  const choices = { isExisting: () => false, numbersMissing: true, included: new Map(), today };
  const plan = planIds(rows, choices, known, texts.en);
  const [file, record] = ["£13.71 an hour", "£10.85 an hour"];
  const text = texts.en("idStep.warnings.otherPay", { file, record });
  expect(plan.map(({ leftOut, warnings }) => [leftOut, ...warnings])).toEqual([
    ["here", text],
    ["here"],
  ]);
  expect(importJob(plan, undefined, false, texts.en).toEnter?.get(0)).toBe(text);
});

test("the plan warns where an NI number is repeated, and of a missing ID, and ignores rows that aren't sent", () => {
  const rows = rowsOf(parseCsvText("payId,ni\n1,AB1\n1,AB2\n2,ab 3\n,AB3"));
  const known = knownIds([{ ids: [], existingNi: { AB1: { name: "Ann", payrollId: "9" } } }]);
  const choices = { isExisting: () => false, numbersMissing: false, included: new Map(), today };
  const ninoTwice = texts.en("idStep.warnings.ninoTwice");
  const plan = planIds(rows, choices, known, texts.en);
  expect(plan.map(({ issues, warnings }) => [...issues, ...warnings])).toEqual([
    [],
    [],
    [],
    [texts.en("idStep.warnings.noId"), ninoTwice],
  ]);
});

test("the pay of a person's other row isn't lost without a word", () => {
  const rows = rowsOf(
    parseCsvText(
      "payId,ad,Rate,Job\n1,Ann,12.71,Cook\n1,Ann,13.05,Cook\n2,Ben,13,Cook\n2,Ben,13,CTO and director",
    ),
  );
  const included = new Map([
    [1, false],
    [2, false],
  ]);
  const choices = { isExisting: () => true, numbersMissing: false, included, today };
  const plan = planIds(rows, choices, knownIds([]), texts.en);
  expect(plan.map(({ warnings }) => warnings)).toEqual([
    [texts.en("idStep.warnings.otherContract", { row: 3 })],
    [],
    [],
    [texts.en("idStep.warnings.director")],
  ]);
});

test.each([
  ["Managing Director", true],
  // The pay run asks for a director's NIC method.
  ["DIRECTOR", false],
  ["CTO (director)", true],
  ["Owner and florist", true],
  ["İşletme sahibi", true],
  ["RESTORAN SAHİBİ VE AŞÇI", true],
  ["Patron", true],
  ["Şirket müdürü", true],
  ["Funeral director", false],
  ["PA to the director", false],
  ["Assistant director", false],
  ["Product owner", false],
  ["Ürün sahibi", false],
  ["Satış müdürü", false],
])("a %s may be a director of the company: %s", (jobTitle, asked) => {
  const rows = rowsOf(parseCsvText(`payId,ad,Job\n1,Ann,${jobTitle}`));
  const choices = { isExisting: () => true, numbersMissing: false, included: new Map(), today };
  const [row] = planIds(rows, choices, knownIds([]), texts.en);
  expect(row?.warnings).toEqual(asked ? [texts.en("idStep.warnings.director")] : []);
  const answered = rowsOf(parseCsvText(`payId,ad,Job,Director?\n1,Ann,${jobTitle},No`));
  expect(planIds(answered, choices, knownIds([]), texts.en)[0]?.warnings).toEqual([]);
});

test("who is here already is left out, but not somebody else with a wrong NI number", () => {
  const rows = rowsOf(
    parseCsvText("ad,soyad,ni\nANN,Low,AB1\nBen,Low,AB1\nann,Lee,AB1\nCal,Low,\nCat,Low,"),
  );
  const ann = { name: "Ann Low", payrollId: "9" };
  const known = knownIds([{ ids: [], existingNi: { AB1: ann } }]);
  const cal = { name: "Cal Low", payrollId: "7" };
  const found = { refusals: [], warnings: [], others: 1 };
  const previews = new Map<number, ImportRowPreview>([
    [3, { ...found, here: cal }],
    // Only the name is similar.
    [4, found],
  ]);
  const leftOut = (included: ReadonlyMap<number, boolean>) => {
    const choices = { isExisting: () => false, numbersMissing: true, included, today };
    const plan = withKnownPeople(planIds(rows, choices, known, texts.en), previews, choices);
    const job = importJob(plan, undefined, false, texts.en);
    expect(job.prepared.find(({ key }) => key === 4)?.others).toBe(1);
    return plan.map((row) => row.leftOut && [row.leftOut, row.here?.name]);
  };
  const [annHere, calHere] = [ann, cal].map(({ name }) => ["here", name]);
  expect(leftOut(new Map())).toEqual([annHere, undefined, annHere, calHere, undefined]);
  const ticked = new Map([
    [1, false],
    [2, true],
    [3, true],
  ]);
  expect(leftOut(ticked)).toEqual([annHere, annHere, undefined, undefined, undefined]);
});

test("nobody is new if all are here or have left, whatever is ticked then", () => {
  const rows = rowsOf(parseCsvText("ad,ni,Left\nAnn,AB1,\nBen,AB2,\nCal,AB3,01/02/2026"));
  const here = (...people: [string, string][]) =>
    knownIds([
      {
        ids: [],
        existingNi: Object.fromEntries(
          people.map(([nino, name]) => [nino, { name, payrollId: "" }]),
        ),
      },
    ]);
  const isAnswer = (known: ReturnType<typeof here>, ticks: [number, boolean][] = []) => {
    const included = new Map(ticks);
    const choices = { isExisting: () => false, numbersMissing: true, included, today };
    return hasNobodyNew(planIds(rows, choices, known, texts.en), choices);
  };
  const both = here(["AB1", "Ann"], ["AB2", "Ben"]);
  expect([isAnswer(both), isAnswer(both, [[0, true]])]).toEqual([true, true]);
  // Somebody new, also if unticked, and somebody else's NI number.
  const onlyAnn = here(["AB1", "Ann"]);
  const found = [
    isAnswer(onlyAnn),
    isAnswer(onlyAnn, [[1, false]]),
    isAnswer(here(["AB1", "Ann"], ["AB2", "Zoe"])),
  ];
  expect(found).toEqual([false, false, false]);
});

test("a rate with more than two decimals is rounded, and whoever is paid by it is told", () => {
  const rows = rowsOf(
    parseCsvText("payId,ad,Rate,Salary\n1,Ann,12.8205,\n2,Ben,12.8205,25000\n3,Cal,12.82,"),
  );
  const choices = { isExisting: () => true, numbersMissing: false, included: new Map(), today };
  const planned = planIds(rows, choices, knownIds([]), texts.en);
  const plan = withPreview(planned, new Map(), new Map(), texts.en);
  expect(plan.map(({ fields }) => fields.map(({ key, warning }) => [key, warning]))).toEqual([
    [["hourlyPrice", expect.stringContaining("£12.8205")]],
    [],
    [],
  ]);
  const { prepared } = importJob(plan, undefined, false, texts.en);
  expect(prepared.map(({ payload }) => payload.hourlyPrice)).toEqual([12.82, 12.82, 12.82]);
});

test.each<[string[], string[]]>([
  // Nothing says otherwise, so the day is first.
  [["03/04/1990", "07/08/1979"], []],
  [["03/04/1990", "12/25/1984", "05/05/1985"], ["03/04/1990"]],
  [["03/04/1990", "12/25/1984", "31/12/1960"], ["03/04/1990"]],
  // Each column can have its own order.
  [["03/04/1990,05/06/2020", "12/25/1984,31/08/2021"], ["03/04/1990,05/06/2020"]],
  [["31/12/1960,05/06/2020", "03/04/1990,", "04/04/1990,12/25/2021"], ["31/12/1960,05/06/2020"]],
])("of the dates %j, the user must check the order in %j", (dates, doubtful) => {
  const lines = dates.map((date) => `Ann,${date}`);
  const rows = rowsOf(parseCsvText(["ad,DOB,Start date", ...lines].join("\n")));
  const choices = { isExisting: () => false, numbersMissing: true, included: new Map(), today };
  const planned = planIds(rows, choices, knownIds([]), texts.en);
  const plan = withPreview(planned, new Map(), new Map(), texts.en);
  const warning = texts.en("idStep.warnings.monthFirst");
  const asked = plan.filter(({ fields }) => fields.some((field) => field.warning === warning));
  expect(asked.map(({ index }) => dates[index])).toEqual(doubtful);
});

test("the user is asked where a long name's surname begins", () => {
  const table = parseCsvText("Name,DOB\nAnn Price,1/2/90\nAna Ruiz Gil,1/2/90\nLi Mei Wu,1/2/90");
  const corrections = new Map([[2, { lastName: "Mei Wu" }]]);
  const choices = { isExisting: () => true, numbersMissing: true, included: new Map(), today };
  const planned = planIds(rowsOf(table, corrections), choices, knownIds([]), texts.en);
  const plan = withPreview(planned, new Map(), corrections, texts.en);
  const surname = texts.en("idStep.warnings.surname.begins");
  expect(plan.map(({ fields }) => fields.map(({ key, warning }) => [key, warning]))).toEqual([
    [],
    [
      ["firstName", undefined],
      ["lastName", surname],
    ],
    [
      ["firstName", undefined],
      ["lastName", undefined],
    ],
  ]);
  expect(plan.map(({ payload }) => [payload.firstName, payload.lastName])).toEqual([
    ["Ann", "Price"],
    ["Ana Ruiz", "Gil"],
    ["Li", "Mei Wu"],
  ]);
});

test("an amount that is neither of a year nor of an hour is explained once, and each field that can mend it is shown", () => {
  const choices = { isExisting: () => true, numbersMissing: true, included: new Map(), today };
  const table = parseCsvText("payId,ad,Rate\n1,Ann,£28 per class");
  const planned = planIds(rowsOf(table), choices, knownIds([]), texts.en);
  const problem = (code: string, field: string) => ({ code, field, message: "Yanlış / Wrong" });
  const refusals = [problem("EMPLOYEE_FIELD_INVALID", "hourlyPrice")];
  const warnings = [problem("pay-missing", "fixedSalary")];
  const previews = new Map([[0, { key: 0, refusals, warnings }]]);
  const [row] = withPreview(planned, previews, new Map(), texts.en);
  expect(row?.fields).toEqual([
    { key: "salaryType" },
    { key: "fixedSalary" },
    { key: "hourlyPrice", error: texts.en("idStep.issues.pay") },
  ]);
});

test("a new employee without a start date is asked for it, and for the statement that HMRC gets with it", () => {
  const rows = rowsOf(
    parseCsvText("payId,ad,Started,starterType\n1,Ann,,\n2,Ben,1/9/26,\n3,Cal,,A"),
  );
  const asked = (isMoving: boolean) => {
    const choices = {
      isExisting: () => isMoving,
      numbersMissing: true,
      included: new Map(),
      today,
    };
    const planned = planIds(rows, choices, knownIds([]), texts.en);
    return withPreview(planned, new Map(), new Map(), texts.en).map(({ fields }) =>
      fields.map(({ key }) => key),
    );
  };
  expect(asked(false)).toEqual([["dateStarted", "starterType"], [], ["dateStarted"]]);
  expect(asked(true)).toEqual([[], [], []]);
});

test("a pension rate that can't be read is asked about, not replaced by the usual one", () => {
  const table = parseCsvText("ad,Pension\nAnn,5 + 3\nBen,5 + 3\nCal,Postponed");
  const joined: { workplacePension: string; employeeRate?: string } = {
    workplacePension: "opt-in",
  };
  const corrections: Corrections = new Map([
    [0, joined],
    [1, { ...joined, employeeRate: "5" }],
    [2, joined],
  ]);
  const choices = { isExisting: () => true, numbersMissing: true, included: new Map(), today };
  const planned = planIds(rowsOf(table, corrections), choices, knownIds([]), texts.en);
  const plan = withPreview(planned, new Map(), corrections, texts.en);
  const rates = ["workplacePension", "employeeRate", "employerRate"];
  expect(plan.map(({ fields }) => fields.map(({ key }) => key))).toEqual([
    rates,
    rates,
    ["workplacePension"],
  ]);
  expect(plan.map(({ fields }) => fields[1]?.warning)).toEqual([
    texts.en("idStep.warnings.pensionRate"),
    undefined,
    undefined,
  ]);
});

test("who has left is left out, and what the preview refuses isn't sent but offered as a file", () => {
  const table = parseCsvText(
    "payId,ad,Leaving Date,dob\n1,Ann,30/09/2026,1/2/90\n2,Ben,soon,\n3,Cal,26/10/2027,\n4,Dee,,x\n5,Eve,01/09/2026,",
  );
  const matches = autoMatchHeaders(table.headers);
  const matched = { ...table, matches, idColumn: matches.payrollId };
  const corrections: Corrections = new Map([[3, { gender: "F" }]]);
  const rows = buildImportRows({ ...matched, corrections });
  const included = new Map([[4, true]]);
  const choices = { isExisting: () => true, numbersMissing: true, included, today };
  const dob = { code: "DOB_INVALID", field: "dateOfBirth", message: "Tarih yanlış / Wrong date" };
  const previews = new Map([[3, { key: 3, refusals: [dob], warnings: [] }]]);
  const planned = planIds(rows, choices, knownIds([]), texts.en);
  const plan = withPreview(planned, previews, corrections, texts.en);
  const { prepared, skippedRows, refusedRows = [] } = importJob(plan, undefined, false, texts.en);

  expect(skippedRows).toMatchObject([{ name: "Ann", leftOut: "left" }]);
  expect(prepared.map(({ payload }) => payload)).toMatchObject([
    { firstName: "Cal" },
    { firstName: "Eve" },
  ]);
  expect(prepared[0]?.payload).not.toHaveProperty("leavingDate");
  expect(plan.map(({ warnings }) => warnings.length)).toEqual([0, 0, 1, 0, 1]);
  expect(plan[3]?.fields.map(({ key }) => key)).toEqual(["gender", "dateOfBirth"]);
  const failed = refusedRows.map(({ key, text }) => ({ index: key, name: "", error: "", text }));
  expect(failed.map(({ index }) => index)).toEqual([1, 3]);
  const byIndex = new Map(rows.map((row) => [row.index, row]));
  const file = refusedRowsToCsv({ table: matched, rows: byIndex, corrections, failed }, texts.en);
  expect(file.split("\r\n").slice(0, 3)).toEqual([
    "\uFEFFpayId,ad,Leaving Date,dob,Gender,Problem",
    `2,Ben,soon,,,"Leaving date — ${texts.en("idStep.issues.leavingDate")}"`,
    "4,Dee,,x,F,Date of birth — Wrong date",
  ]);
});
