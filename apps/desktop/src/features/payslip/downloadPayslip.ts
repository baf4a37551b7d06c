/** A payslip as an image or a one-page PDF, drawn in the page. The two libraries load on first use. */
import { generatePayslipHtmlString } from "@quorvex/rules/payslip/payslipHtml";
import type { PayslipSource } from "@quorvex/rules/payslip/payslipSource";
import { saveBlob } from "../../shared/saveBlob.ts";
import { payslipFileName, safeName } from "./payslipFileName.ts";

export type PayslipFormat = "pdf" | "jpg";

const SCALE = 2;
const JPEG_QUALITY = 0.95;
const LAYOUT_PAUSE_MS = 60;
const POINTS_PER_PIXEL = 0.75;
const HOST_STYLE = "position:fixed;left:-100000px;top:0;width:1240px;background:#fff;z-index:-1";

export async function renderHtmlToCanvas(html: string): Promise<HTMLCanvasElement> {
  const { default: html2canvas } = await import("html2canvas-pro");
  const host = document.createElement("div");
  host.style.cssText = HOST_STYLE;
  host.innerHTML = new DOMParser().parseFromString(html, "text/html").body.innerHTML || html;
  document.body.append(host);
  try {
    await new Promise((resolve) => void setTimeout(resolve, LAYOUT_PAUSE_MS));
    const windowWidth = Math.max(host.scrollWidth, 1200);
    return await html2canvas(host, {
      scale: SCALE,
      backgroundColor: "#ffffff",
      useCORS: true,
      windowWidth,
      logging: false,
      // The library copies the whole page and adds a `base` element to the copy's head, which the content
      // security policy refuses. The payslip needs nothing of the page.
      ignoreElements: (element) => !element.contains(host) && !host.contains(element),
    });
  } finally {
    host.remove();
  }
}

function jpegOf(canvas: HTMLCanvasElement): Promise<Blob> {
  return new Promise((resolve, reject) => {
    const done = (blob: Blob | null) =>
      blob ? resolve(blob) : reject(new Error("The payslip could not be encoded"));
    canvas.toBlob(done, "image/jpeg", JPEG_QUALITY);
  });
}

export async function downloadPayslipJpg(html: string, name: string): Promise<void> {
  saveBlob(await jpegOf(await renderHtmlToCanvas(html)), `${safeName(name)}.jpg`);
}

export async function downloadPayslipPdf(html: string, name: string): Promise<void> {
  const [{ PDFDocument }, canvas] = await Promise.all([
    import("@cantoo/pdf-lib"),
    renderHtmlToCanvas(html),
  ]);
  const pdf = await PDFDocument.create();
  const image = await pdf.embedJpg(await (await jpegOf(canvas)).arrayBuffer());
  const { width, height } = image.scale(POINTS_PER_PIXEL / SCALE);
  pdf.addPage([width, height]).drawImage(image, { x: 0, y: 0, width, height });
  const bytes = new Uint8Array(await pdf.save());
  saveBlob(new Blob([bytes], { type: "application/pdf" }), `${safeName(name)}.pdf`);
}

export function downloadPayslip(source: PayslipSource, format: PayslipFormat): Promise<void> {
  const save = format === "pdf" ? downloadPayslipPdf : downloadPayslipJpg;
  return save(generatePayslipHtmlString(source), payslipFileName(source));
}
