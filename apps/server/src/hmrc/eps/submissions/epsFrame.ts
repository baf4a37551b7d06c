/** Helpers shared by the EPS handlers: loading an EPS, and allowing one open EPS per tax year. */
import type { Route } from "@quorvex/contracts/api/route";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Request } from "express";
import type { Types } from "mongoose";
import { companyOf } from "../../../core/access/signedInRequest.ts";
import { refused } from "../../../platform/requests/refused.ts";
import { isDuplicateKey } from "../../../platform/database/connection.ts";
import type {
  RouteHandler,
  RouteRequest,
  RouteResponse,
} from "../../../platform/requests/routes.ts";
import { pick } from "../../../platform/database/pick.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { type EpsSubmission, EpsSubmissions, OPEN } from "../../../records/hmrc/epsSubmissions.ts";
import { epsHandler, NOT_FOUND } from "../epsRefusals.ts";

export type StoredEps = Omit<EpsSubmission, "isOpen"> & { _id: Types.ObjectId };

export interface EpsRequest<R extends Route> {
  req: RouteRequest<R>;
  res: RouteResponse<R>;
  company: CompanyRecord;
  eps: StoredEps;
}

/** HMRC's raw response is kept for support only. */
export const SHOWN = "-responseXML";

/** For `/:epsId`: an EPS of another company isn't found. */
export function forEps<R extends Route>(
  answer: (request: EpsRequest<R>) => Promise<unknown>,
): RouteHandler<R> {
  return epsHandler<R>(async (req, res) => {
    const company = companyOf(req);
    const { params }: Request = req;
    const eps = await EpsSubmissions.findOne({ _id: params["epsId"], company: company._id })
      .select(SHOWN)
      .lean<StoredEps>();
    return eps ? answer({ req, res, company, eps }) : refused(404, NOT_FOUND);
  });
}

/** The display name of an EPS: "26-27 M7". */
export function epsName({ taxYear, taxMonth }: Pick<EpsSubmission, "taxYear" | "taxMonth">) {
  return `${taxYear} M${taxMonth}`;
}

export interface EpsOfYear {
  company: Types.ObjectId;
  taxYearStart: number;
  /** Set if the EPS is already stored. */
  _id?: Types.ObjectId;
}

function otherOpenEps({ company, taxYearStart, _id }: EpsOfYear) {
  const open = { company, taxYearStart, submissionStatus: { $in: OPEN } };
  return pick(EpsSubmissions, ["submissionStatus", "taxMonth"]).findOne({
    ...open,
    ...(_id && { _id: { $ne: _id } }),
  });
}

/** Refuses if another EPS is open. The collection's unique index decides between concurrent requests. */
export async function asOnlyOpenEps(
  eps: EpsOfYear,
  refusal: Refusal,
  open: () => Promise<unknown>,
): Promise<unknown> {
  const refuseBeside = (data: unknown) => refused(409, refusal, { data });
  const other = await otherOpenEps(eps);
  if (other) return refuseBeside(other);
  try {
    return await open();
  } catch (error) {
    if (!isDuplicateKey(error)) throw error;
    return refuseBeside(await otherOpenEps(eps));
  }
}
