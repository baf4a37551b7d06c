/** The guide's topics, checked against the real labels, routes and screenshots. */
import { readdirSync } from "node:fs";
import { expect, test } from "vitest";
import { SECTIONS } from "../features/guide/catalogue.ts";
import { GUIDE_GLOSSARY } from "../features/guide/content/glossary.ts";
import { GUIDE_TOPICS } from "../features/guide/content/topics.ts";
import { GO_TO } from "../features/guide/goTo.ts";
import { LABEL_TOKEN, labelsOfKey } from "../features/guide/labels.ts";
import { createLibrary } from "../features/guide/library.ts";
import { dictionaries } from "./dictionaries.ts";
import { PAGES } from "./routes.ts";

/**
 * One library, built from all the dictionaries, serves every test below.
 */
const library = createLibrary(dictionaries);
/**
 * Resolved against this module's own URL, so the working directory doesn't matter.
 */
const files = readdirSync(new URL("../features/guide/screenshots", import.meta.url));
/**
 * A step names a picture without theme or extension: "bell" stands for "bell-light.webp" and
 * "bell-dark.webp". A step without a picture gives an empty list, which `flatMap` drops.
 */
const filesOf = (image?: string) => (image ? [`${image}-light.webp`, `${image}-dark.webp`] : []);

/**
 * Returns a list rather than a flag: it is empty for a good key and otherwise holds one message.
 * Callers can spread or flatten it and compare with `[]`, so a failing test prints the reason.
 */
function labelProblem(key: string): string[] {
  // The glossary comes first, so a key listed there passes without a look at the dictionaries.
  // That is how a label with a placeholder can still be named.
  if (Object.hasOwn(GUIDE_GLOSSARY, key)) return [];
  // Features may use the same key. The set joins both languages into one string, so equal pairs
  // count once, while "Save / Kaydet" and "Save / Sakla" count as two and make the key ambiguous.
  const labels = new Set(labelsOfKey(dictionaries, key).map(({ en, tr }) => `${en} / ${tr}`));
  if (labels.size === 0) return [`${key}: no such label`];
  if (labels.size > 1) return [`${key}: features differ; start the key with one's folder`];
  // Exactly one label is left here, so the join merely takes it out of the set.
  return [...labels].join("").includes("{") ? [`${key}: has a placeholder; use the glossary`] : [];
}

test.for(GUIDE_TOPICS)("everything that $id names exists", (topic) => {
  // The topic is searched as JSON, which reaches its texts at whatever depth they stand.
  // `matchAll` throws unless the pattern has the global flag, and the first group has to capture
  // the key.
  const keys = [...JSON.stringify(topic).matchAll(LABEL_TOKEN)].map(([, key = ""]) => key);
  // Pictures are taken from the English steps alone.
  const images = topic.en.steps.flatMap(({ image }) => filesOf(image));
  // Three checks share one list, so a single run reports every bad key, lacking picture and wrong
  // relation of the topic. A related id fails if it is the topic's own or if the library has no
  // ready topic under it.
  expect([
    ...[...new Set(keys)].flatMap(labelProblem),
    ...images.filter((file) => !files.includes(file)),
    ...topic.related.filter((id) => id === topic.id || !library.readyTopic(id)),
  ]).toEqual([]);
  // `toBe` compares identity. If two topics share an id, the lookup can return just one of them,
  // and the test of the other fails.
  expect(library.readyTopic(topic.id), "the id is taken").toBe(topic);
  // After the Turkish version is built, "[[" before a word character or "{stat" means that a token
  // was left unreplaced.
  expect(JSON.stringify(library.localTopic(topic, "tr")), "a broken token").not.toMatch(
    /\[\[\w|\{stat/u,
  );
});

// The test above goes from topics to files; this one goes back, from the folder and the sections
// to the topics.
test("every section has a topic, and every screenshot is used", () => {
  const used = new Set(
    GUIDE_TOPICS.flatMap(({ en }) => en.steps.flatMap(({ image }) => filesOf(image))),
  );
  // Any file in the folder that no step names fails here, so a picture has to go when its last
  // step does.
  expect(files.filter((file) => !used.has(file))).toEqual([]);
  expect(
    SECTIONS.filter(({ id }) => !GUIDE_TOPICS.some(({ cat }) => cat === id)).map(({ id }) => id),
  ).toEqual([]);
});

test.for(Object.entries(GO_TO))("go-to %s leads to a page with a name", ([, { route, screen }]) => {
  // The route must be written as the pattern in `PAGES`, such as "/employees/:companyId", not as a
  // filled-in address. Public pages don't count.
  expect(Object.keys(PAGES)).toContain(route);
  expect(labelProblem(screen)).toEqual([]);
});

/**
 * Phrases in English and Turkish, each with the topic it must bring up. Several phrases may lead
 * to one topic.
 */
const QUESTIONS: [typed: string, topicId: string][] = [
  ["write a note", "not-write"],
  ["set up my bureau", "gs-bureau"],
  ["büro olarak başlangıç", "gs-bureau"],
  ["payroll for my own business", "gs-employer"],
  ["işveren ilk gün", "gs-employer"],
  ["add a new client", "gs-company"],
  ["accounts office reference", "gs-company"],
  ["şirket ekle", "gs-company"],
  ["agent id", "gs-agent"],
  ["temsilci kodu", "gs-agent"],
  ["switch software", "gs-mid-year"],
  ["devir rakamları", "gs-mid-year"],
  ["what is due today", "gs-dashboard"],
  ["bildirim zili", "gs-dashboard"],
  ["new hire", "emp-starter-p45"],
  ["yeni çalışan ekle", "emp-starter-p45"],
  ["starter has no p45", "emp-starter-no-p45"],
  ["p46", "emp-starter-no-p45"],
  ["upload staff list from excel", "emp-import"],
  ["excelden personel aktar", "emp-import"],
  ["coding notice", "emp-tax-code"],
  ["vergi kodu değişti", "emp-tax-code"],
  ["sl1", "emp-student-loan"],
  ["öğrenci kredisi", "emp-student-loan"],
  ["weekly to monthly", "emp-frequency"],
  ["haftalıktan aylığa", "emp-frequency"],
  ["change works number", "emp-payroll-id"],
  ["sicil numarası", "emp-payroll-id"],
  ["director's ni", "emp-director"],
  ["direktör maaşı", "emp-director"],
  ["pay a contractor", "emp-ir35"],
  ["yüklenici", "emp-ir35"],
  ["second job", "emp-two-jobs"],
  ["ikinci iş", "emp-two-jobs"],
  ["somebody resigned", "emp-leaver"],
  ["print a p45", "emp-leaver"],
  ["istifa", "emp-leaver"],
  ["bonus after p45", "emp-pay-after-leaving"],
  ["ayrıldıktan sonra ödeme", "emp-pay-after-leaving"],
  ["employee self service", "emp-phone"],
  ["mobil uygulama", "emp-phone"],
  ["how do I run payroll", "pay-run"],
  ["maaş hesaplama", "pay-run"],
  ["upload a timesheet", "pay-hours"],
  ["puantaj yükleme", "pay-hours"],
  ["annual leave", "pay-holiday"],
  ["yıllık izin ücreti", "pay-holiday"],
  ["pay a bonus", "pay-extra"],
  ["ikramiye", "pay-extra"],
  ["skipped a month", "pay-missed"],
  ["atlanan ay", "pay-missed"],
  ["mileage expenses", "pay-adjustments"],
  ["avans kesintisi", "pay-adjustments"],
  ["email a wage slip", "pay-payslips"],
  ["maaş pusulası", "pay-payslips"],
  ["employee is off sick", "sta-ssp"],
  ["çalışan rapor aldı", "sta-ssp"],
  ["she is pregnant", "sta-smp"],
  ["doğum izni", "sta-smp"],
  ["new father", "sta-spp"],
  ["adopting a child", "sta-sap"],
  ["shared parental leave", "sta-shpp"],
  ["death of a child", "sta-spbp"],
  ["premature baby", "sta-sncp"],
  ["opt out of the pension", "pay-pensions"],
  ["emeklilik kesintisi", "pay-pensions"],
  ["company car", "pay-cars"],
  ["şirket arabası", "pay-cars"],
  ["private medical insurance", "pay-benefits"],
  ["submit rti", "sub-fps"],
  ["fps gönder", "sub-fps"],
  ["hmrc rejected my fps", "sub-rejected"],
  ["fps reddedildi", "sub-rejected"],
  ["no answer from hmrc", "sub-stuck"],
  ["gönderim takıldı", "sub-stuck"],
  ["missed deadline", "sub-late"],
  ["geç bildirim", "sub-late"],
  ["overpaid an employee", "sub-mistake"],
  ["yanlış ödeme yaptım", "sub-mistake"],
  ["claim employment allowance", "sub-eps"],
  ["nil return", "sub-eps"],
  ["kimseye ödeme yapılmadı", "sub-eps"],
  ["how much do we owe hmrc", "sub-paying"],
  ["p32", "sub-paying"],
  ["hmrc borcu", "sub-paying"],
  ["end of year", "ye-final"],
  ["yıl sonu bildirimi", "ye-final"],
  ["p60", "ye-p60"],
  ["new tax year", "ye-new-year"],
  ["yeni vergi yılı", "ye-new-year"],
  ["back pay", "ye-arrears"],
  ["geriye dönük ödeme", "ye-arrears"],
  ["stop trading", "ye-close-scheme"],
  ["şirket kapanışı", "ye-close-scheme"],
  ["add a colleague", "set-team"],
  ["ekibe kullanıcı ekle", "set-team"],
  ["smtp", "set-mail"],
  ["hide a module", "set-modules"],
  ["client is changing accountant", "set-transfers"],
  ["şirket devri", "set-transfers"],
  ["gross to net", "set-calculators"],
  ["brütten nete", "set-calculators"],
  ["contact us", "set-support"],
  ["remind me", "not-reminder"],
  ["görev ata", "task-assign"],
  ["cancel a task", "task-board"],
  ["write a letter", "doc-write"],
  ["belge paylaş", "doc-share"],
  ["upload a scan", "doc-files"],
  ["book a meeting", "cal-event"],
  ["toplantı hatırlatması", "cal-reminder"],
];

test.for(QUESTIONS)("“%s” finds %s among the first three", ([typed, topicId]) => {
  // No language is passed, so English and Turkish phrases go through the same search.
  const { list } = library.searchGuide(typed);
  // Third place passes and fourth fails. The order within the first three is left free.
  expect(list.slice(0, 3).map(({ topic }) => topic.id)).toContain(topicId);
});
