/** `/demo`: public examples of an FPS. Nothing here reads or stores data, or contacts HMRC. */
import { readFile } from "node:fs/promises";
import { type Response, Router } from "express";
import { handler } from "../../../platform/requests/routes.ts";
import { refusedInWords } from "../../../platform/requests/refused.ts";
import { clock } from "../../../platform/clock.ts";
import { logFor } from "../../../platform/log.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import { getCurrentTaxYear, getFPSNamespace } from "../fpsXml.ts";
import { type DemoDocument, demoDocument } from "./demoDocument.ts";
import { FPS_VALIDATION_RULES, validateFPSData } from "./demoRules.ts";
import { GOVTALK_SAMPLE, XML_SAMPLE } from "./demoSamples.ts";
import { generateFPSXML, generateGovTalkEnvelope } from "./demoXml.ts";

const log = logFor("demo");
const CORRELATION_ID = "DEMO_CORRELATION_ID";

/** Dates on and between tax year boundaries. */
const TEST_DAYS = [
  ["2025-04-05", "5 Nisan 2025 (Eski tax year son gün)"],
  ["2025-04-06", "6 Nisan 2025 (Yeni tax year ilk gün)"],
  ["2025-12-25", "25 Aralık 2025 (Tax year ortası)"],
  ["2026-04-05", "5 Nisan 2026 (Tax year son gün)"],
  ["2026-04-06", "6 Nisan 2026 (Yeni tax year ilk gün)"],
] as const;

/** The relative path is the same from the source and from the built module. */
function documentFile(name: string): URL {
  return new URL(`../../../../demo/${name}`, import.meta.url);
}

function logDocument(title: string, xml: string): void {
  log.info(`=== ${title} ===\n${xml}\n=== END ${title.replace(/ \(.*\)$/u, "")} ===`);
}

function sendXml(res: Response, xml: string): void {
  res.type("application/xml").send(xml);
}

/** Responds with 400 and returns true if the document is invalid. */
function isRefused(res: Response, fps: unknown, withWarnings = false): boolean {
  const { isValid, errors, warnings } = validateFPSData(fps);
  if (isValid) return false;
  const message = "FPS Data validation failed";
  refusedInWords(400, message, { errors, ...(withWarnings && { warnings }) }).send(res);
  return true;
}

function showGovTalk(fps: DemoDocument): string {
  const xml = generateGovTalkEnvelope(fps, CORRELATION_ID);
  logDocument("DEMO GOVTALK XML OUTPUT (Full HMRC API format)", xml);
  return xml;
}

export const demoRoutes = Router();

function show(path: string, answer: (res: Response) => unknown): void {
  demoRoutes.get(
    path,
    handler(`demo GET ${path}`, async (_req, res) => answer(res)),
  );
}

show("/fps-xml", (res) => {
  if (isRefused(res, XML_SAMPLE)) return;
  const xml = generateFPSXML(XML_SAMPLE);
  logDocument("DEMO FPS XML OUTPUT (IRenvelope only)", xml);
  showGovTalk(XML_SAMPLE);
  sendXml(res, xml);
});

show("/fps-govtalk-xml", (res) => {
  if (!isRefused(res, GOVTALK_SAMPLE)) sendXml(res, showGovTalk(GOVTALK_SAMPLE));
});

show("/fps-json", async (res) => {
  const text = await readFile(documentFile("fps-json-structure.json"), "utf8");
  const data = JSON.parse(text) as unknown;
  res.json({ success: true, message: "Demo FPS JSON structure", data });
});

show("/fps-validation", (res) => {
  const { patterns, ...rules } = FPS_VALIDATION_RULES;
  // JSON can't hold a RegExp, so send its source.
  const sources = Object.entries(patterns).map(([name, { source }]) => [name, source]);
  res.json({
    success: true,
    message: "Demo FPS validation rules",
    rules: { ...rules, patterns: Object.fromEntries(sources) as Record<string, string> },
  });
});

show("/field-guide", async (res) => {
  const content = await readFile(documentFile("field-usage-guide.md"), "utf8");
  res.json({ success: true, message: "Demo field usage guide", content });
});

show("/tax-year-calculator", (res) => {
  const rates = currentRates();
  const yearOf = (date: string) => {
    const taxYear = getCurrentTaxYear(date);
    return { taxYear, namespace: getFPSNamespace(taxYear, rates) };
  };
  const today = clock.today();
  res.json({
    success: true,
    message: "Tax year calculator test results",
    current: { date: today, ...yearOf(today) },
    testResults: TEST_DAYS.map(([date, description]) => ({ date, description, ...yearOf(date) })),
  });
});

/** What somebody posts isn't logged: it may hold a real person's data. */
demoRoutes.post(
  "/fps-xml-custom",
  handler("demo POST /fps-xml-custom", async (req, res) => {
    const { fpsData } = (req.body ?? {}) as { fpsData?: unknown };
    if (!fpsData) return refusedInWords(400, "FPS data is required");
    if (!isRefused(res, fpsData, true)) sendXml(res, generateFPSXML(demoDocument.parse(fpsData)));
    return null;
  }),
);
