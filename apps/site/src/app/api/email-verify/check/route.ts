/*
 * The POST handler that `emailVerifyRoute` makes for its "check" step.
 */
import { emailVerifyRoute } from "../../../../lib/accountRoutes.ts";

export const POST = emailVerifyRoute("check");
