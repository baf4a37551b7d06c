/** All that differs between the FPS and the EPS validator. */
import { epsValidatorApi, fpsValidatorApi } from "@quorvex/contracts/api/admin/validator";

export const KINDS = {
  FPS: {
    rootElement: "FullPaymentSubmission",
    fullName: "a Full Payment Submission",
    routes: fpsValidatorApi,
    tag: "FpsSchema",
  },
  EPS: {
    rootElement: "EmployerPaymentSummary",
    fullName: "an Employer Payment Summary",
    routes: epsValidatorApi,
    tag: "EpsSchema",
  },
} as const;

export type Kind = keyof typeof KINDS;
