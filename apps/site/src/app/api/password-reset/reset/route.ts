/*
 * The POST handler that `passwordResetRoute` makes for its "reset" step.
 */
import { passwordResetRoute } from "../../../../lib/accountRoutes.ts";

export const POST = passwordResetRoute("reset");
