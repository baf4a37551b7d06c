/*
 * Tests the search, its word functions, highlighting and labels on a small made-up guide. The
 * labels are built first, because `createSearch` indexes the topics through them. Expected scores
 * and reasons follow from these four topics, so changing one can shift the word weights and the
 * results of other cases.
 */
import { expect, test } from "vitest";
import { defineTexts } from "../../../shared/i18n/translate.ts";
import { createLabels } from "../labels.ts";
import { defineTopic, type TopicDraft } from "../topic.ts";
import { highlightParts } from "./highlight.ts";
import { createSearch } from "./search.ts";
import { distance, normalise, rootOf } from "./words.ts";

/**
 * Both dictionaries have `send`: the bare key takes the first, "Send", and `two.send` picks
 * "Submit".
 */
const labels = createLabels(
  {
    one: defineTexts(
      { send: "Send", fps: "FPS", eps: "EPS" },
      { send: "Gönder", fps: "FPS", eps: "EPS (özet)" },
    ),
    two: defineTexts({ send: "Submit" }, { send: "İlet" }),
  },
  { pay: { en: "Pay", tr: "Öde" } },
);

/**
 * The title defaults to the id, which is why "numbering" finds the topic `number` by its title as
 * well.
 */
const topic = (id: string, draft: Partial<TopicDraft>) =>
  defineTopic({
    id,
    cat: "emp",
    tags: [],
    goTo: "dashboard",
    related: [],
    title: id,
    summary: "",
    where: [],
    before: [],
    steps: [],
    checksIntro: "",
    checks: [],
    faq: [],
    ...draft,
  });

/**
 * The synonym group belongs to `slip`, because that title contains the group's first phrase,
 * "payslip".
 */
const { searchGuide, expandQuery } = createSearch(
  [
    topic("add", { title: ["Employee", "Çalışan"], checks: ["Night work needs a contract"] }),
    topic("number", { checks: ["The NI number"], tags: ["hmrc"] }),
    topic("slip", { title: "Payslips", cat: "pay" }),
    topic("draft", { title: "Employee", status: "planned" }),
  ],
  [["payslip", "wage sheet"]],
  labels,
);

// "night zzz yyy" finds nothing: "night" weighs ln 5, about 1.61, and each unknown word 0.4, so
// its share is 0.67. One body match gives 0.67 × 1.15 = 0.77, below the least score of 0.9.
test.for([
  ["calisan", {}, { add: ["title"] }],
  ["emplyoee", {}, { add: ["title", "spelling"] }],
  ["wage sheet", {}, { slip: ["synonym"] }],
  ["numbering", {}, { number: ["title", "body"] }],
  ["wage sheets", {}, { slip: ["synonym"] }],
  ["ni", {}, { number: ["body"] }],
  ["night work", {}, { add: ["body"] }],
  ["night zzz yyy", {}, {}],
  ["?!", {}, {}],
  ["?!", { cat: "emp" }, { add: [], number: [] }],
  ["", { tag: "hmrc" }, { number: [] }],
  ["employee", { cat: "pay" }, {}],
] as const)("searching %j with %j", ([typed, options, found]) => {
  const { list } = searchGuide(typed, options);
  // Comparing objects ignores the order of keys, so this checks the topics and their reasons, not
  // their rank.
  expect(Object.fromEntries(list.map((one) => [one.topic.id, one.why]))).toEqual(found);
});

test("a finished topic ranks above one that is being written", () => {
  const { list } = searchGuide("employee", { showPlanned: true });
  // Both get 30 for the phrase in the title, 10 for the word and 20 for the heading, which makes
  // 60. The ready topic's factor of 1.15 gives 69.
  expect(list.map((one) => [one.topic.id, Math.round(one.score)])).toEqual([
    ["add", 69],
    ["draft", 60],
  ]);
});

test("words are folded and compared across both alphabets", () => {
  expect(["İŞ", "iş", "IS", " P45/P60! "].map(normalise)).toEqual(["is", "is", "is", "p45 p60"]);
  // A swap of neighbours costs 1 and two added letters cost 2. The last pair exceeds its limit of
  // 1, so the result is the limit plus one.
  expect([
    distance("leaver", "laever", 2),
    distance("tax", "taxis", 2),
    distance("abcd", "wxyz", 1),
  ]).toEqual([1, 2, 2]);
  // "Bring" and "gas" are too short before their endings to lose them, while "fired" and "hiring"
  // get their "e" back.
  expect("quitting quits fired hiring care bring gas p45s".split(" ").map(rootOf)).toEqual([
    "quit",
    "quit",
    "fire",
    "hire",
    "care",
    "bring",
    "gas",
    "p45",
  ]);
});

test("a slip is corrected to a word that names a topic, and never to another word of the guide", () => {
  // "Wags" stays as typed, because words under five letters aren't corrected.
  expect(expandQuery("emplyoee paylsip wags").typo).toEqual(["employee", "payslip"]);
  // "Night" and "contract" stand only in a body, so they are no targets for correction. "Deployee"
  // and "employee" differ in their first letter, which must match.
  expect(expandQuery("nigth contrast deployee").typo).toEqual([]);
});

test("highlighting marks the start of words and keeps the text's own letters", () => {
  // The mark covers only the typed term, so "lar" stays outside it. In "açalışan" the term starts
  // inside a word and doesn't count.
  expect(highlightParts("Yeni Çalışanlar, açalışan", expandQuery("calisan"))).toEqual([
    { text: "Yeni ", hit: false },
    { text: "Çalışan", hit: true },
    { text: "lar, açalışan", hit: false },
  ]);
});

// "EPS (özet)" repeats the English label, so only "özet" goes in the brackets. An unknown key is
// shown as it stands, and `constructor` shows that inherited properties don't count as glossary
// entries.
test.for([
  ["[[send]]", "en", "<b>Send</b>"],
  ["[[two.send]]", "tr", "<b>Submit</b> (İlet)"],
  ["[[fps]] [[eps]]", "tr", "<b>FPS</b> <b>EPS</b> (özet)"],
  ["[[pay]] [[no.such]] [[constructor]]", "en", "<b>Pay</b> no.such constructor"],
] as const)("the token %s in %s", ([text, language, resolved]) => {
  expect(labels.resolveLabels(text, language, false)).toBe(resolved);
});

// Items of a list keep the name of the property that holds the list, so each text in `where` is
// plain.
test("labels are plain in titles, paths and questions, and bold elsewhere", () => {
  const text = "[[send]]";
  expect(
    labels.localTopic(topic("a", { where: [text], faq: [{ q: text, a: text }] }), "en"),
  ).toMatchObject({
    where: ["Send"],
    faq: [{ q: "Send", a: "<b>Send</b>" }],
  });
});
