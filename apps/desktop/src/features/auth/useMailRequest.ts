import { useState } from "react";
import { toFailure } from "../../shared/api/failure.ts";

/**
 * Asks the server to mail a link. It answers the same whether or not the address has an account, so
 * only its rate limit is told apart from other failures.
 */
export function useMailRequest(request: (body: { email: string }) => Promise<unknown>) {
  const [outcome, setOutcome] = useState<"sent" | "limited" | "failed" | null>(null);

  async function send(email: string): Promise<void> {
    setOutcome(null);
    try {
      await request({ email });
      setOutcome("sent");
    } catch (error) {
      setOutcome(toFailure(error).statusCode === 429 ? "limited" : "failed");
    }
  }
  return { outcome, send };
}
