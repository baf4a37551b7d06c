/** `/pdfdownload`: prints HTML that the desktop has built. */
import { pdfApi } from "@quorvex/contracts/api/documents";
import type { Response } from "express";
import { accountOfCaller } from "../../core/audit/actor.ts";
import { sendServerError } from "../../platform/requests/answers.ts";
import { refused } from "../../platform/requests/refused.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { codeOf, logFor } from "../../platform/log.ts";
import { featureRouter, routeHandler } from "../../platform/requests/routes.ts";
import { sendPdf } from "../sendDownload.ts";
import { generatePdfFromHtml } from "./printPdf.ts";

const log = logFor("pdfdownload");

function fail(res: Response, status: number, error: string): void {
  res.status(status).json({ error });
}

const downloadPdf = routeHandler<typeof pdfApi.download>(
  "downloadPdf",
  async (req, res) => {
    log.info("PDF download isteği geldi");
    const { html } = req.body;
    if (typeof html !== "string" || !html) return fail(res, 400, "HTML content is required.");
    const closed = new AbortController();
    res.once("close", () => closed.abort());
    const account = await accountOfCaller(req);
    const pdf = await generatePdfFromHtml(html, { account, gone: closed.signal });
    log.info(`PDF buffer size=${pdf.length}`);
    return sendPdf(res, pdf, "dokuman.pdf");
  },
  (res, error, name) => {
    if (codeOf(error) === HTML_TOO_COMPLEX.code) return refused(400, HTML_TOO_COMPLEX).send(res);
    if (codeOf(error) === "HTML_SANITIZE_BUSY") return sendServerError(res, error, name);
    log.error("PDF generation error:", error);
    return fail(res, 500, "Failed to generate PDF");
  },
);

export const pdfRoutes = featureRouter("/pdfdownload");
pdfRoutes.serve(pdfApi.download, downloadPdf);
