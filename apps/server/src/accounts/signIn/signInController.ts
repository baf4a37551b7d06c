import type { Request, Response } from "express";
import { callerId } from "../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { hearDatabase } from "../../platform/database.ts";
import { codeOf, logFor } from "../../platform/log.ts";
import { accountById, auditEntityOf, identityOf } from "../accountLookup.ts";
import { signIn } from "./signIn.ts";

const log = logFor("auth");

function answerFailure(res: Response, error: unknown): void {
  log.error(`not completed: ${codeOf(error)}`);
  res.status(500).json({ status: "error", message: "auth.server_error", code: "SERVER_ERROR" });
}

export async function login(req: Request, res: Response): Promise<void> {
  const { email, password } = req.body as { email: string; password: string };
  try {
    res.json(await signIn(email, password));
  } catch (error) {
    answerFailure(res, error);
  }
}

/** The sign-in check in front of it has accepted the token. */
export function authControl(req: Request, res: Response): void {
  res.json({ status: "success", message: "Token geçerli", valid: true, userId: callerId(req) });
}

/** Only the audit log hears of it: the desktop forgets its token, which works until it expires. */
export async function logout(req: Request, res: Response): Promise<void> {
  try {
    await hearDatabase();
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
  } catch (error) {
    answerFailure(res, error);
  }
}
