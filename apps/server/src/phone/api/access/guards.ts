/** The guards after `mobileAuth`, in the order in which they run: link, authenticator, permission, step-up. */
import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import type { LinkKind, PermissionKey } from "@quorvex/contracts/phoneAccess";
import { hasPermission } from "@quorvex/rules/phone/mobilePermissions";
import type { RequestHandler } from "express";
import { MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { mfaStillValid } from "../accounts/devices.ts";
import { consumeStepUp } from "../accounts/otp.ts";
import { idIn } from "../frame/input.ts";
import { found, refusal } from "../frame/refusals.ts";
import { guard } from "../frame/router.ts";
import { accountIdOf, attachLink, linkOf, sessionOf } from "./session.ts";
import { unquoted, verifyStepUp } from "./tokens.ts";
import { logged } from "../../../platform/log.ts";

type LinkSource = "params" | "body" | "query";

/** Resolves `linkId`, from the first of `sources` that has one, to one of the caller's active links. */
export function requireLink(
  kind?: LinkKind,
  sources: readonly LinkSource[] = ["params"],
): RequestHandler {
  return guard(async (req) => {
    const accountId = accountIdOf(req);
    const _id = idIn(sources.map((source) => req[source]["linkId"]).find(Boolean));
    const filter = { _id, accountId, status: "active", ...(kind && { kind }) } as const;
    attachLink(
      req,
      found(
        await MobileLinks.findOne(filter)
          .lean()
          .catch(logged("mobile links", "link not read:", null)),
      ),
    );
  });
}

/** The authenticator is optional: an account without one passes. */
export const requireMfa = guard((req) => {
  const { totpEnabled, mfaAt } = sessionOf(req);
  if (totpEnabled && !mfaStillValid(mfaAt)) throw refusal("mfaRequired");
});

export function requirePermission(key: PermissionKey): RequestHandler {
  return guard((req) => {
    if (!hasPermission(linkOf(req), key)) throw refusal("permissionDenied", { key });
  });
}

/** Put it before `stepUp`, so that a Viewer's token isn't spent on a refusal. */
export const requireOwner = guard((req) => {
  if (linkOf(req).role !== "owner") throw refusal("permissionDenied");
});

/** Spends the token in `X-Step-Up`, even if the request then fails. */
export function stepUp(action: StepUpAction): RequestHandler {
  return guard(async (req) => {
    const accountId = accountIdOf(req);
    const claims = await verifyStepUp(unquoted(req.get("x-step-up") ?? ""));
    if (typeof claims === "string" || claims.sub !== accountId || claims.action !== action) {
      throw refusal("stepUpRequired");
    }
    if (!(await consumeStepUp({ jti: claims.jti, accountId, action }))) throw refusal("stepUpUsed");
  });
}
