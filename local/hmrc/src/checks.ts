/**
 * HMRC's checks of a submission: the IRmark, and the schema and business rules of its tax year. Uses external
 * tools, so that a mistake in the server's own code is caught here.
 */
import { execFile } from "node:child_process";
import { createHash } from "node:crypto";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { type HmrcError, textOf } from "./govTalk.ts";

/**
 * If a tool prints more than this, execFile kills it and reports a text code, so run rejects
 * instead of returning output that is cut short.
 */
const MOST_BYTES = 64 * 1024 * 1024;

/**
 * Copies the Body element with everything in it except IRmark elements, because the mark can't be
 * part of the text it is computed from. The template for IRmark is empty and more specific than
 * the general copying one, so it wins.
 */
const BODY_WITHOUT_MARK = `<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:template match="/"><xsl:apply-templates select="*/*[local-name() = 'Body']"/></xsl:template>
  <xsl:template match="@* | node()">
    <xsl:copy><xsl:apply-templates select="@* | node()"/></xsl:copy>
  </xsl:template>
  <xsl:template match="*[local-name() = 'IRmark']"/>
</xsl:stylesheet>`;

function schemaFile(name: string): string {
  return fileURLToPath(new URL(`../../../apps/server/schemas/${name}`, import.meta.url));
}

interface Output {
  exitCode: number;
  stdout: Buffer;
  stderr: string;
}

/**
 * A nonzero exit code is a result, because xmllint reports invalid XML that way. The promise is
 * rejected only if the tool could not start, printed too much or was killed.
 */
function run(folder: string, tool: string, ...args: string[]): Promise<Output> {
  const options = {
    cwd: folder,
    encoding: "buffer",
    maxBuffer: MOST_BYTES,
    timeout: 60_000,
  } as const;
  return new Promise((resolve, reject) => {
    execFile(tool, args, options, (error, stdout, stderr) => {
      // The code is a number after a normal exit, a text such as ENOENT if the tool could not
      // start, and null after a timeout. Null becomes 0 here, so without the test of `killed` a
      // timeout would pass for success.
      const exitCode = error?.code ?? 0;
      if (typeof exitCode === "number" && !error?.killed) {
        resolve({ exitCode, stdout, stderr: stderr.toString() });
      } else {
        reject(new Error(`${tool} did not run: ${exitCode}`));
      }
    });
  });
}

/**
 * Needs message.xml in the folder. The mark is the base64 SHA-1 digest of the canonical form of
 * the Body, so attribute order and quoting style don't affect it, but whitespace between elements
 * does.
 */
async function wrongMark(folder: string, xml: string): Promise<HmrcError[]> {
  await writeFile(join(folder, "mark.xsl"), BODY_WITHOUT_MARK);
  const body = await run(folder, "xsltproc", "mark.xsl", "message.xml");
  await writeFile(join(folder, "marked.xml"), body.stdout);
  const canonical = await run(folder, "xmllint", "--c14n", "marked.xml");
  return createHash("sha1").update(canonical.stdout).digest("base64") === textOf(xml, "IRmark")
    ? []
    : [{ number: "2021", text: "The supplied IRmark is incorrect." }];
}

async function schemaErrors(folder: string, set: string): Promise<HmrcError[]> {
  const body = await run(folder, "xsltproc", schemaFile("extract-irenv.xsl"), "message.xml");
  await writeFile(join(folder, "body.xml"), body.stdout);
  const { exitCode, stderr } = await run(
    folder,
    "xmllint",
    "--noout",
    "--schema",
    schemaFile(`${set}.xsd`),
    "body.xml",
  );
  if (exitCode === 0) return [];
  // One invalid value can make xmllint print several lines; only the first is reported.
  const [text = ""] = stderr.split("\n");
  return [{ number: "4065", type: "schema", text }];
}

async function brokenRules(folder: string, set: string, today: string): Promise<HmrcError[]> {
  // `--stringparam` passes the date as text. As an XPath expression, 2026-10-26 would be a
  // subtraction that gives 1990.
  const rules = ["--stringparam", "today", today, schemaFile(`${set}.xslt`), "message.xml"];
  const { stdout } = await run(folder, "xsltproc", ...rules);
  return [...stdout.toString().matchAll(/<Error>.*?<\/Error>/gsu)].map(([error]) => ({
    number: textOf(error, "Number"),
    text: textOf(error, "Text"),
    location: textOf(error, "Location"),
  }));
}

async function errorsIn(folder: string, xml: string, today: string): Promise<HmrcError[]> {
  await writeFile(join(folder, "message.xml"), xml);
  const { exitCode, stderr } = await run(folder, "xmllint", "--noout", "message.xml");
  if (exitCode !== 0) return [{ number: "1001", type: "fatal", text: stderr.split("\n")[0] ?? "" }];
  // A namespace that ends in `RTI/EmployerPaymentSummary/26-27/1"` selects the rule set
  // `rti/26-27/EmployerPaymentSummary`.
  const [, element, taxYear] = /RTI\/(\w+)\/(\d\d-\d\d)\/\d+"/u.exec(xml) ?? [];
  const set = `rti/${taxYear}/${element}`;
  // Errors of the mark and the schema are reported together. The business rules run only if there
  // are none.
  const found = [await wrongMark(folder, xml), await schemaErrors(folder, set)].flat();
  return found.length > 0 ? found : brokenRules(folder, set, today);
}

/** An empty list means that the submission is accepted. */
export async function checkSubmission(xml: string, today: string): Promise<HmrcError[]> {
  // Each check has its own folder, because the file names in it are fixed and checks that overlap
  // would overwrite each other's files.
  const folder = await mkdtemp(join(tmpdir(), "hmrc-"));
  try {
    // The `await` is needed: without it, the folder would be removed while the tools still use it.
    return await errorsIn(folder, xml, today);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
