/** Reads and updates the signed-in user's own profile. */
import type { authApi, ProfileInput } from "@quorvex/contracts/api/auth";
import { agentPostcode, validateAgentProfile } from "@quorvex/rules/rti/agent";
import type { Response } from "express";
import { callerId } from "../../core/access/signedInRequest.ts";
import { invalidRecord, isCastError, isValidationError } from "../../platform/requests/answers.ts";
import { refusedField, refusedInWords } from "../../platform/requests/refused.ts";
import { pingDatabase } from "../../platform/database/connection.ts";
import { codeOf, logFor } from "../../platform/log.ts";
import { sealField } from "../../platform/secretBox.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
  type Untrusted,
} from "../../platform/requests/routes.ts";
import { type User, Users, userToClient } from "../../records/accounts/users.ts";
import { accountById } from "../accountLookup.ts";
import { ownForm } from "./ownForm.ts";

const log = logFor("profile");

/**
 * The two gateway password fields are left out because they need sealing or removal, which
 * gatewayPassword decides.
 */
type Field = Exclude<keyof ProfileInput, "agentGatewayPassword" | "agentGatewayPasswordClear">;

/** Who may set a field. Complete by its type: the server drops a field that isn't named here. */
const EDITABLE: Record<Field, "everybody" | "agents"> = {
  firstName: "everybody",
  lastName: "everybody",
  title: "everybody",
  gender: "everybody",
  agentName: "everybody",
  payeAgentIdCode: "everybody",
  agentGatewayIdentifier: "everybody",
  // The agent's own address in FPS and EPS messages.
  companyFullAddress: "agents",
  companyPostcode: "agents",
};
/**
 * Only these names are read from a request, so an email or tokenVersion in the body never reaches
 * the update.
 */
const FIELDS = Object.keys(EDITABLE) as readonly Field[];

/** Only a code is logged: the error's text may quote the request. */
function answerFailure(res: Response, error: unknown): void {
  // The update runs the schema's validators, so a value that doesn't fit ends here as the caller's
  // mistake and not as a server error.
  if (isCastError(error) || isValidationError(error)) return void invalidRecord(error).send(res);
  log.error(`not completed: ${codeOf(error)}`);
  refusedInWords(500, "Sunucu hatası").send(res);
}

export const getMe = routeHandler<typeof authApi.me>(
  "profile getMe",
  async (req, res) => {
    await pingDatabase();
    const account = await accountById(callerId(req));
    // A removed account is answered like one that doesn't exist.
    if (!account || account.record.status === "removed") {
      return refusedInWords(404, "Kullanıcı bulunamadı / User not found");
    }
    return res.json(await ownForm(account));
  },
  answerFailure,
);

type UpdateProfile = typeof authApi.updateProfile;
type Body = Untrusted<ProfileInput>;

/**
 * An employer who sends companyPostcode and gender gets only gender through. An undefined field is
 * left out and keeps its stored value, while null or an empty text counts as given and goes on to
 * validation.
 */
function given(body: Body, type: User["type"]): Record<string, unknown> {
  const may = (name: Field) => type === "agent" || EDITABLE[name] === "everybody";
  const present = FIELDS.filter((name) => may(name) && body[name] !== undefined);
  return Object.fromEntries(present.map((name) => [name, body[name]]));
}

/** An empty password changes nothing: the form shows none, whether or not one is stored. */
function gatewayPassword(body: Body, userId: string): string | null | undefined {
  // Null means remove, undefined means leave alone, and a text is the sealed value to store. The
  // request to clear wins if a new password is sent with it.
  if (body.agentGatewayPasswordClear === true) return null;
  const typed = body.agentGatewayPassword;
  const secret = typeof typed === "string" ? typed.trim() : "";
  return secret ? sealField("users", "agentGatewayPassword", userId, secret) : undefined;
}

async function changeProfile(
  req: RouteRequest<UpdateProfile>,
  res: RouteResponse<UpdateProfile>,
): Promise<unknown> {
  const _id = callerId(req);
  const { body } = req;
  // The type is read from the database and not from the body, because it decides who may set the
  // address fields.
  const owner = await Users.findById(_id).select("type").lean();
  if (!owner) return refusedInWords(404, "Kullanıcı bulunamadı");
  const fields = given(body, owner.type);
  // Only the first problem is reported, and nothing has been written by then.
  const [problem] = validateAgentProfile(fields);
  if (problem) return refusedField(400, problem);
  // Without this test, a request that leaves the postcode out would still put the key into the
  // update.
  if ("companyPostcode" in fields) {
    fields["companyPostcode"] = agentPostcode(fields["companyPostcode"]);
  }
  const secret = gatewayPassword(body, _id);
  // Spreading undefined or false adds nothing, so an untouched gateway password appears in neither
  // operator. A secret is either a text or null, so $set and $unset never both name the field.
  const changed = await Users.findByIdAndUpdate(
    _id,
    {
      $set: { ...fields, ...(secret && { agentGatewayPassword: secret }) },
      ...(secret === null && { $unset: { agentGatewayPassword: 1 } }),
    },
    { returnDocument: "after", runValidators: true },
  ).select("+agentGatewayPassword");
  // The record can disappear between the two queries.
  if (!changed) return refusedInWords(404, "Kullanıcı bulunamadı");
  return res.json({ success: true, message: "Profil güncellendi", data: userToClient(changed) });
}

export const updateProfile = routeHandler<typeof authApi.updateProfile>(
  "profile updateProfile",
  async (req, res) => {
    await pingDatabase();
    return changeProfile(req, res);
  },
  answerFailure,
);
