/**
 * An employee's P45 and P60. Only the channels "copyLink" and "whatsapp" create a protected link. In
 * requests `taxYear` is the start year (2025 for 2025/26); in responses it is a label ("2025-26").
 */
import type { P45Data } from "../p45.ts";
import type { P60Figures } from "../p60.ts";
import type { LinkChannel } from "../publicLink.ts";
import { type FileResponse, route, type Success } from "./route.ts";

export const taxFormsApi = {
  /** The refusal P45_NOT_READY has `reasons`, a list of texts. */
  generateP45: route("POST", "/employees/:id/p45").reading<{
    body: { channel?: LinkChannel };
    response: Success<P45Data> & { url: string | null };
  }>(),
  downloadP45Pdf: route("GET", "/employees/:id/p45/pdf").typed<{ response: FileResponse }>(),
  getP60Data: route("GET", "/employees/:id/p60").typed<{
    query: { taxYear: number };
    response: Success<P60Figures> & { required: boolean };
  }>(),
  downloadP60Pdf: route("GET", "/employees/:id/p60/pdf").typed<{
    query: { taxYear: number };
    response: FileResponse;
  }>(),
  generateP60: route("POST", "/employees/:id/p60").reading<{
    body: { taxYear: number; channel?: LinkChannel };
    response: { success: true; url: string | null; taxYear: string };
  }>(),
};
