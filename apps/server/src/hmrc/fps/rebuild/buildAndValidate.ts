/**
 * Builds an FPS and validates it: our own checks, the employer's references, then HMRC's schema and rules.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { FpsJson } from "@quorvex/contracts/fps";
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { summarize, validateFps } from "../../govtalk/gate.ts";
import { logFor } from "../../../platform/log.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { FpsEmployee } from "../fpsEntry.ts";
import { enrichFpsValidation } from "../fpsErrorMapper.ts";
import { type FpsCompany, fpsHeaderCheck, type HeaderSources } from "../fpsHeader.ts";
import { createFPSJSON, type FpsSources } from "../fpsJson.ts";
import { buildFPSXML } from "../fpsXml.ts";
import { stop } from "./gateCodes.ts";
import { fpsPreChecks } from "./preChecks.ts";
import { rehirePendingWarnings } from "./rehirePending.ts";
import { refProblemsValidation } from "./validation.ts";

const log = logFor("fps");

interface Reporting extends HeaderSources {
  company: FpsCompany & { _id: AnyId; agentId?: AnyId | null };
  employees: readonly (FpsEmployee & { _id: Types.ObjectId })[];
  rates: TaxYearRates;
}

export interface FpsToValidate extends Reporting, Pick<FpsSources, "payrolls"> {
  fpsJSON: FpsJson;
  /** Called when HMRC's schema and rules begin to run in other processes. Not called if that is never reached. */
  onGateStart?: () => unknown;
}

/** Throws only if the XML can't be built or the database is unavailable. */
export async function validateFpsJson(fps: FpsToValidate): Promise<FpsValidation> {
  const { fpsJSON, agentInfo, company, companyDirector, payrolls, employees, rates } = fps;
  const { employeeData } = fpsJSON;
  const stopped = fpsPreChecks(employeeData);
  if (stopped) return stopped;
  const header = fpsHeaderCheck(agentInfo, company, companyDirector);
  if (header.problems.length > 0) return refProblemsValidation(header.problems, header.warnings);
  const gate = validateFps(buildFPSXML(fpsJSON, rates), undefined, company.agentId ?? company._id);
  fps.onGateStart?.();
  const verdict = summarize(await gate);
  const rehired = await rehirePendingWarnings(employeeData, employees, company._id);
  return {
    ...enrichFpsValidation(
      verdict,
      employeeData,
      payrolls.map(({ employee }) => idText(employee)),
    ),
    warnings: [...header.warnings, ...rehired],
  };
}

export type FpsToBuild = FpsSources & Reporting & Pick<FpsToValidate, "onGateStart">;

export interface BuiltFps {
  /** Null if the build failed. */
  fpsJSON: FpsJson | null;
  fpsValidation: FpsValidation;
}

/** Never throws: a check that could not run is returned as a failed validation. */
export async function buildAndValidateFps(sources: FpsToBuild): Promise<BuiltFps> {
  let fpsJSON: FpsJson | null = null;
  try {
    fpsJSON = createFPSJSON(sources);
    await nextTurn();
    return { fpsJSON, fpsValidation: await validateFpsJson({ ...sources, fpsJSON }) };
  } catch (error) {
    log.error("not built or not checked:", error);
    return { fpsJSON, fpsValidation: stop("FPS_BUILD_FAILED") };
  }
}
