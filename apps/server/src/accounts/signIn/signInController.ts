import type { authApi } from "@quorvex/contracts/api/auth";
import { textOf } from "@quorvex/rules/rti/fieldText";
import type { Response } from "express";
import { signIns } from "../../core/access/rateLimits.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { pingDatabase } from "../../platform/database/connection.ts";
import { wasTurnedAway } from "../../platform/limits/accountTaskLimit.ts";
import { codeOf, logFor } from "../../platform/log.ts";
import { sendServerError } from "../../platform/requests/answers.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { accountById, auditEntityOf, identityOf } from "../accountLookup.ts";
import { signIn } from "./signIn.ts";

const log = logFor("auth");

function answerFailure(res: Response, error: unknown): void {
  if (wasTurnedAway(error)) return void sendServerError(res, error);
  log.error(`not completed: ${codeOf(error)}`);
  res.status(500).json({ status: "error", message: "auth.server_error", code: "SERVER_ERROR" });
}

export const login = routeHandler<typeof authApi.login>(
  "auth login",
  async (req, res) => {
    const { email, password } = req.body;
    const result = await signIns.attempt(req, () => signIn(textOf(email), textOf(password)));
    if (result.status === "success") await signIns.noteSuccess(req);
    res.json(result);
  },
  answerFailure,
);

/** The authentication middleware has already verified the token. */
export const authControl = routeHandler<typeof authApi.checkToken>(
  "auth authControl",
  (req, res) => {
    res.json({ status: "success", message: "Token geçerli", valid: true, userId: callerId(req) });
  },
);

/** Only writes an audit entry. The desktop discards its token, which stays valid until it expires. */
export const logout = routeHandler<typeof authApi.logout>(
  "auth logout",
  async (req, res) => {
    await pingDatabase();
    const account = await accountById(callerId(req));
    if (account) {
      const { email, firstName, lastName } = await identityOf(account);
      const name = `${firstName} ${lastName}`.trim() || email;
      await auditLog({
        req,
        action: ACTIONS.AUTH_LOGOUT,
        entity: { ...auditEntityOf(account), name },
        meta: { userType: account.record.type, email },
      });
    }
    res.json({ status: "success", message: "auth.logout_success" });
  },
  answerFailure,
);
