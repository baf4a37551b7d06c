/*
 * Shows the agent's own code, loaded from the server, with a button that copies it. Until there is
 * a code, a placeholder stands in its place and the button is disabled, so an empty string can't
 * be copied.
 */
import { companyTransfersApi } from "@quorvex/contracts/api/companyTransfers";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Check, Copy } from "lucide-react";
import { call } from "../../../shared/api/client.ts";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { useCopied } from "../../../shared/hooks/useCopied.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";

/**
 * In milliseconds, so one and a half seconds.
 */
const COPIED_MS = 1500;

export function AgentCodeCard() {
  const t = useT(texts);
  // The signal from useLoad is passed on so that the request can be aborted. A missing answer
  // becomes an empty string, which both the placeholder and the disabled button test for.
  const code =
    useLoad((signal) => call(companyTransfersApi.myAgentCode, { signal }), []).data?.data
      .agentCode ?? "";
  // While copied is set, the button swaps both its icon and its text.
  const { copied, copy } = useCopied(COPIED_MS);
  return (
    <Card
      title={t("companyTransfer.agentCode.title")}
      description={t("companyTransfer.agentCode.hint")}
    >
      <div className="flex flex-wrap items-center gap-3">
        <span className="rounded-md border bg-sunken px-4 py-1.5 font-mono text-lg tracking-widest select-all">
          {code || NO_VALUE}
        </span>
        <Button icon={copied ? Check : Copy} disabled={!code} onClick={() => copy("code", code)}>
          {t(copied ? "common.copied" : "companyTransfer.agentCode.copy")}
        </Button>
      </div>
    </Card>
  );
}
