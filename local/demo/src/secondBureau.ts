/** Another bureau, to move the client company to. */
import { type Login, openBureau, signIn } from "./account.ts";
import type { Api } from "./api.ts";

export const SECOND_LOGIN: Login = { email: "omar@dale.example", password: "nine green ledgers" };

/**
 * Used only when the bureau is opened, not when an existing one signs in.
 */
const DETAILS = {
  title: "Mr",
  firstName: "Omar",
  lastName: "Dale",
  agentName: "Dale Accountancy",
  payeAgentIdCode: "AG-2002",
};

/**
 * Can be repeated: it signs in first and opens the bureau only if that gives nothing. The agent
 * code returned identifies this bureau in a company transfer.
 */
export async function openSecondBureau(
  url: string,
  mailUrl: string,
): Promise<{ bureau: Api; agentCode: string }> {
  const bureau =
    (await signIn(url, SECOND_LOGIN)) ?? (await openBureau(url, mailUrl, SECOND_LOGIN, DETAILS));
  const { data } = await bureau.call<{ data: { agentCode: string } }>(
    "GET",
    "/company-transfers/agent-code",
  );
  return { bureau, agentCode: data.agentCode };
}
