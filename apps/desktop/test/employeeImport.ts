/** Drives the employee import wizard, which the employees page opens. */
import type { FileFormat } from "../src/features/employeeImport/readFile.ts";
import { texts as importTexts } from "../src/features/employeeImport/texts.ts";
import { texts } from "../src/features/employees/texts.ts";
import type { Language } from "../src/shared/i18n/dictionary.ts";
import type { ClientWindow } from "./window.ts";

/**
 * Only names the file, as in staff.xlsx. The content is uploaded as given, so it must already be
 * in the chosen format.
 */
const EXTENSIONS = { CSV: "csv", Excel: "xlsx", XML: "xml" };
/**
 * Serves as the type of `upTo`. The order isn't read by the code, so a new step also needs its own
 * click in openImport.
 */
const STEPS = ["file", "preview", "mapping", "ids"] as const;

interface Options {
  language?: Language;
  upTo?: (typeof STEPS)[number];
}

export async function openImport(
  app: ClientWindow,
  format: FileFormat,
  content: string | Buffer,
  { language = "en", upTo = "ids" }: Options = {},
): Promise<void> {
  const t = texts[language];
  await app.button(t("employees.more")).click();
  await app.page.getByRole("menuitem", { name: t("employees.import") }).click();
  const file = {
    name: `staff.${EXTENSIONS[format]}`,
    mimeType: "application/octet-stream",
    buffer: Buffer.from(content),
  };
  await app.page.locator("input[type=file]").setInputFiles(file);
  const next = () => app.button(t("common.next")).click();
  if (upTo === "file") return;
  // Next has the same label on each step, so the wait for the preview table keeps a second click
  // from coming too early.
  await next();
  await app.page
    .getByRole("table", { name: importTexts[language]("importWizard.steps.preview") })
    .waitFor();
  // "file" has returned by now with no click, "preview" stops after one, "mapping" takes two and
  // "ids" three.
  if (upTo !== "preview") await next();
  if (upTo === "ids") await next();
}
