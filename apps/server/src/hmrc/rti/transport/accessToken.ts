/** The access token that HMRC's API platform requires on every call. */
import { z } from "zod";
import { hmrcService, type MessageKind } from "../../govtalk/hmrcService.ts";
import { logFor, messageOf } from "../../../platform/log.ts";
import { settings } from "../../../platform/settings.ts";
import { postOnce, type Reply } from "./postOnce.ts";

const MOST_LOGGED = 500;
/** A token that expired on the way would leave it unknown whether HMRC received the message. */
const RENEWED_BEFORE_MS = 60_000;

const tokenAnswer = z.object({
  access_token: z.string().min(1),
  // If missing, the token is used for one call only.
  expires_in: z.coerce.number().catch(0),
});

/** HMRC answered, and gave no token. */
class Refused extends Error {
  readonly reply: Reply;

  constructor(reply: Reply) {
    super(`HTTP ${reply.status}`);
    this.reply = reply;
  }
}

/** Replaces the parser's errors, which would quote the response, including the token. */
function readToken({ text }: Reply): z.infer<typeof tokenAnswer> {
  try {
    return tokenAnswer.parse(JSON.parse(text));
  } catch {
    throw new Error("the answer holds no token");
  }
}

async function requestToken(kind: MessageKind): Promise<z.infer<typeof tokenAnswer>> {
  const { isLive, tokenUrl, clientId, clientSecret } = hmrcService();
  if (!tokenUrl || !clientId || !clientSecret) throw new Error("the client credentials aren't set");
  logFor(`${kind} token`).info(`${tokenUrl} (${isLive ? "PRODUCTION" : "TEST"})`);
  const form = new URLSearchParams({
    client_id: clientId,
    client_secret: clientSecret,
    grant_type: "client_credentials",
  });
  const reply = await postOnce({
    url: tokenUrl,
    headers: {
      "content-type": "application/x-www-form-urlencoded",
      accept: "application/json",
    },
    body: form.toString(),
    timeoutMs: settings().HMRC_TOKEN_TIMEOUT_MS,
  });
  if (reply.status < 200 || reply.status > 299) throw new Refused(reply);
  return readToken(reply);
}

/** One token per kind of message, cached until shortly before it expires. */
export function tokenSource(kind: MessageKind): () => Promise<string> {
  let kept = { token: "", renewAt: 0 };
  return async function getAccessToken(): Promise<string> {
    if (Date.now() < kept.renewAt) return kept.token;
    try {
      const { access_token: token, expires_in: seconds } = await requestToken(kind);
      kept = { token, renewAt: Date.now() + seconds * 1000 - RENEWED_BEFORE_MS };
      return token;
    } catch (error) {
      const log = logFor(`${kind} token`);
      log.error("Token alma hatası:", error);
      if (error instanceof Refused) {
        log.error(`Hata detayları: ${error.reply.text.slice(0, MOST_LOGGED)}`);
      }
      throw new Error(`HMRC API token alınamadı: ${messageOf(error)}`, { cause: error });
    }
  };
}
