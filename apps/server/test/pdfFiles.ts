/** Opens PDFs with tools that share no code with the printer: poppler and qpdf. */
import { execFile } from "node:child_process";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

const run = promisify(execFile);

async function onDisk<T>(pdf: Buffer, inspect: (file: string) => Promise<T>): Promise<T> {
  const folder = await mkdtemp(join(tmpdir(), "quorvex-pdf-"));
  try {
    await writeFile(join(folder, "a.pdf"), pdf);
    return await inspect(join(folder, "a.pdf"));
  } finally {
    await rm(folder, { recursive: true });
  }
}

/** Rejects if the PDF needs another password. `paper` is, for example, "A4 portrait". */
export function readPdf(pdf: Buffer, password = "") {
  return onDisk(pdf, async (file) => {
    const { stdout: text } = await run("pdftotext", ["-upw", password, file, "-"]);
    const { stdout: info } = await run("pdfinfo", ["-upw", password, file]);
    const [, width, height, format] =
      /Page size:\s+([\d.]+) x ([\d.]+) pts(?: \((\w+)\))?/u.exec(info) ?? [];
    const paper = `${format} ${Number(width) > Number(height) ? "landscape" : "portrait"}`;
    return { text, paper, pages: Number(/Pages:\s+(\d+)/u.exec(info)?.[1]) };
  });
}

/** The colour ("r,g,b") at a point of the first page, in CSS pixels from its top left corner. */
export function colourAt(pdf: Buffer, x: number, y: number): Promise<string> {
  const onePixel = `-r 96 -singlefile -x ${x} -y ${y} -W 1 -H 1`.split(" ");
  return onDisk(pdf, async (file) => {
    const { stdout } = await run("pdftoppm", [...onePixel, file], { encoding: "buffer" });
    return stdout.subarray(-3).join(",");
  });
}

/** qpdf's description of the encryption. Rejects if the password is wrong. */
export function showEncryption(pdf: Buffer, password: string): Promise<string> {
  return onDisk(pdf, async (file) => {
    return (await run("qpdf", [`--password=${password}`, "--check", file])).stdout;
  });
}
