/*
 * Turns the employee routes of the mobile API into functions that take plain ids, sort them into
 * params, query and body, and hand them to `call`, which resolves with the response's data.
 * Nothing is stored here; renewal of the session and repeats after a lost answer are left to
 * `call`. A route that isn't a GET has to name its `ifLost`, or it doesn't compile.
 */
import { type DocumentRef, mobileEmployeeApi as api } from "@quorvex/contracts/api/mobile/employee";
import { call } from "./client";

export const getEmployments = () => call(api.getEmployments, {});
export const getHome = (linkId: string) => call(api.getHome, { params: { linkId } });
export const markNoticeSeen = (linkId: string, transferId: string) =>
  call(api.markNoticeSeen, { params: { linkId }, body: { transferId }, ifLost: "sendAgain" });
export const getPayslips = (linkId: string, taxYear?: string) =>
  call(api.getPayslips, { params: { linkId }, query: { taxYear } });
export const getPayslip = (linkId: string, pubId: string) =>
  call(api.getPayslip, { params: { linkId, pubId } });
export const getPayslipHtml = (linkId: string, pubId: string, version?: number) =>
  call(api.getPayslipHtml, { params: { linkId, pubId }, query: { version } });
/**
 * Sent as a write because the reference travels in the body, but "changesNothing" makes `call`
 * send it directly, without going through `write`.
 */
export const downloadDocument = (linkId: string, ref: DocumentRef) =>
  call(api.downloadDocument, { params: { linkId }, body: ref, ifLost: "changesNothing" });
export const previewDocument = (linkId: string, ref: DocumentRef) =>
  call(api.previewDocument, { params: { linkId }, body: ref, ifLost: "changesNothing" });
export const getP60s = (linkId: string) => call(api.getP60s, { params: { linkId } });
export const getP45 = (linkId: string) => call(api.getP45, { params: { linkId } });
export const getSharedDocuments = (linkId: string) =>
  call(api.getSharedDocuments, { params: { linkId } });
export const getSharedDocumentUrl = (linkId: string, id: string) =>
  call(api.getSharedDocumentUrl, { params: { linkId, id } });
