import { expect, test } from "vitest";
import { stillKnown, suggestPeople } from "./namedPeople.ts";

const person = (name: string, status: "active" | "inactive" = "active") => {
  const [firstName = "", lastName = ""] = name.split("/");
  return { _id: name, firstName, lastName, status };
};
const staff = [
  person("Ann Marie/Lowe"),
  person("Tom/Lowe"),
  person("Paweł/O'Brien"),
  person("John/Smith"),
  person("Sue/Hall"),
  person("Sue/Hill"),
  person("Alan/Reed"),
  person("Anna/Reed", "inactive"),
  person("Old/Friend", "inactive"),
];

test.each<[names: string[], found: (string | null)[]]>([
  [["Ann Lowe"], ["Ann Marie/Lowe"]],
  [["LOWE, Ann-Marie"], ["Ann Marie/Lowe"]],
  [["Pawel O Brien"], ["Paweł/O'Brien"]],
  [["T Lowe"], ["Tom/Lowe"]],
  [["Tom L."], ["Tom/Lowe"]],
  [["Tom"], ["Tom/Lowe"]],
  // A title is no part of a name, and what follows it alone is a surname.
  [["Mr T Lowe"], ["Tom/Lowe"]],
  [["Dr. Pawel O'Brien"], ["Paweł/O'Brien"]],
  [["Smith, Rev John"], ["John/Smith"]],
  [["Prof Smith"], ["John/Smith"]],
  [["Miss Lowe"], [null]],
  [["Mr Reed"], [null]],
  [["Smith"], [null]],
  // Two can be meant, or nobody, or somebody who has left.
  [["Sue"], [null]],
  [["Sue H"], [null]],
  [["A Reed"], [null]],
  [["Old Friend"], [null]],
  [["Tommy Lowe"], [null]],
  [["Tom Baker"], [null]],
  // "J Smith" is another person than the John Smith of the same file, and may be new.
  [
    ["John Smith", "J Smith"],
    ["John/Smith", null],
  ],
  [
    ["Ann Lowe", "Ann Marie Lowe"],
    [null, "Ann Marie/Lowe"],
  ],
  [
    ["J Smith", "John"],
    [null, null],
  ],
])("%j are proposed as %j", (names, found) => {
  expect(suggestPeople(names, staff).map(({ employeeId }) => employeeId)).toEqual(found);
});

test("of two people with one name, nobody is proposed, unless one of them has left", () => {
  const [ann, other] = [person("Ann/Lowe"), { ...person("Ann/Lowe"), _id: "other" }];
  expect(suggestPeople(["Ann Lowe"], [ann, other])).toEqual([
    { name: "Ann Lowe", employeeId: null },
  ]);
  expect(suggestPeople(["Ann Lowe"], [ann, { ...other, status: "inactive" }])).toEqual([
    { name: "Ann Lowe", employeeId: ann._id },
  ]);
});

test("a saved answer holds until somebody leaves, gets a namesake, or joins", () => {
  const bill = { name: "Bill", employeeId: "John/Smith" };
  const tom = { name: "Tom Lowe", employeeId: "Tom/Lowe" };
  const site = { name: "Site 4", employeeId: null };
  const zoe = { name: "Zoe New", employeeId: null };
  const saved = [bill, tom, site, zoe];
  const savedAt = new Date("2026-08-01");
  expect(stillKnown(saved, staff, savedAt)).toEqual(saved);
  const later = [
    ...staff.filter(({ _id }) => _id !== bill.employeeId),
    person("John/Smith", "inactive"),
    { ...person("Tom/Lowe"), _id: "namesake" },
    { ...person("Zoe/New"), createdAt: new Date("2026-08-02") },
  ];
  expect(stillKnown(saved, later, savedAt)).toEqual([site]);
});

test("the hours of a namesake that were left out are left out again", () => {
  const contractor = { name: "Tom Lowe", employeeId: null };
  const known = staff.map((one) => ({ ...one, createdAt: new Date("2026-07-01") }));
  expect(stillKnown([contractor], known, new Date("2026-08-01"))).toEqual([contractor]);
});

test("“Sue” is asked about again once another Sue has joined, until the answer is saved", () => {
  const sue = { name: "Sue", employeeId: "Sue/Hall" };
  const joined = { ...person("Sue/New"), createdAt: new Date("2026-09-01") };
  const knownAt = (savedAt: string) => stillKnown([sue], [...staff, joined], new Date(savedAt));
  expect(knownAt("2026-08-01")).toEqual([]);
  expect(knownAt("2026-09-30")).toEqual([sue]);
});
