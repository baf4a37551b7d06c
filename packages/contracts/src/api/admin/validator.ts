/** The offline FPS and EPS validators and their schema sets. Both have the same routes. */
import type { RuleError, XsdError } from "../../rtiCheck.ts";
import { route, type Success } from "../route.ts";

export type SchemaSource = "db" | "bundled";

export interface SchemaVersion {
  taxYear: string;
  /** HMRC's name of the release. */
  rim: string;
  current?: true;
  source: SchemaSource;
  /** Only for a stored set. */
  updatedAt?: string;
}

export interface CheckResult<Finding> {
  ran: boolean;
  /** False when the check needs the GovTalk envelope and the input has none. */
  applicable?: boolean;
  valid: boolean;
  errors: Finding[];
}

export interface ValidationResult {
  taxYear: string;
  rim: string;
  source: SchemaSource;
  detectedTaxYear: string | null;
  yearMismatch: boolean;
  wellFormed: boolean;
  valid: boolean;
  envelope: CheckResult<XsdError>;
  xsd: CheckResult<XsdError>;
  schematron: CheckResult<RuleError>;
}

export interface SchemaUpload {
  /** If given, it must be the year that the two texts declare. */
  taxYear?: string;
  rim?: string;
  xsd: string;
  xslt: string;
}

/** The version that the tax year's settings now name, if they had to follow the schema. */
export interface FollowingYear {
  yearVersion: number | null;
}

export interface SchemaRemoval extends FollowingYear {
  deleted: boolean;
  taxYear: string;
  bundledFallback: boolean;
}

/** The XML of many employees, or a schema with its rules. */
const wholeMessage = (...longTexts: string[]) => ({ maxMb: 10, longTexts });

function validatorApi(base: "/fps-validator" | "/eps-validator") {
  return {
    versions: route("GET", `${base}/versions`).typed<{ response: Success<SchemaVersion[]> }>(),
    validate: route("POST", base, wholeMessage("xml")).typed<{
      body: { xml: string; taxYear: string };
      response: Success<ValidationResult>;
    }>(),
    listSchemas: route("GET", `${base}/schemas`).typed<{ response: Success<SchemaVersion[]> }>(),
    upsertSchema: route("POST", `${base}/schemas`, wholeMessage("xsd", "xslt")).typed<{
      body: SchemaUpload;
      response: Success<SchemaVersion & FollowingYear>;
    }>(),
    removeSchema: route("DELETE", `${base}/schemas/:taxYear`).typed<{
      response: Success<SchemaRemoval>;
    }>(),
  };
}

export const fpsValidatorApi = validatorApi("/fps-validator");
export const epsValidatorApi = validatorApi("/eps-validator");
export type ValidatorApi = typeof fpsValidatorApi;
