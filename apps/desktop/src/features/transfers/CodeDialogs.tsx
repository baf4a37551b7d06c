import { Button } from "@quorvex/ui/Button";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { toast } from "@quorvex/ui/toast.ts";
import { Copy, KeyRound } from "lucide-react";
import { useEffect, useState } from "react";
import { companyTransfersAPI } from "../../shared/api/services/office.ts";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";
import { transferError } from "./transfers.ts";
import { useTransferAction } from "./useTransferAction.ts";

const COPIED_MS = 1_500;

function CodeBox({ code }: { code?: string }) {
  const t = useT(texts);
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return undefined;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  const copy = () =>
    navigator.clipboard.writeText(code ?? "").then(
      () => setCopied(true),
      () => undefined,
    );
  return (
    <div className="flex items-center justify-between gap-3 rounded-lg bg-sunken p-4">
      <code className="font-mono text-xl font-bold select-all">{code ?? NO_VALUE}</code>
      <Button icon={Copy} disabled={!code} onClick={copy}>
        {t(isCopied ? "common.copied" : "common.copy")}
      </Button>
    </div>
  );
}

export function AgentCodeModal({ onClose }: { onClose: () => void }) {
  const t = useT(texts);
  const { data, error } = useLoad(
    async () => (await companyTransfersAPI.myAgentCode()).data.agentCode,
    [],
  );
  return (
    <Dialog
      size="sm"
      icon={KeyRound}
      title={t("companyTransfer.agentCode.title")}
      description={t("companyTransfer.agentCode.hint")}
      onClose={onClose}
    >
      {error ? <FormError>{transferError(error, t)}</FormError> : <CodeBox code={data} />}
    </Dialog>
  );
}

/** Makes or revokes the one-time code with which a new agent claims the company. */
export function TransferCodeModal({
  companyId,
  companyName,
  onClose,
}: {
  companyId: string;
  companyName: string;
  onClose: () => void;
}) {
  const t = useT(texts);
  const [made, setMade] = useState<{ code: string; expiresAt: string }>();
  const make = useTransferAction(async () =>
    setMade((await companyTransfersAPI.createCode(companyId)).data),
  );
  const revoke = useTransferAction(async () => {
    const { revoked } = (await companyTransfersAPI.revokeCode(companyId)).data;
    setMade(undefined);
    toast.success(
      t(revoked > 0 ? "companyTransfer.code.revoked" : "companyTransfer.code.noneOpen"),
    );
  });
  return (
    <Dialog
      icon={KeyRound}
      title={t("companyTransfer.code.title", { name: companyName })}
      onClose={onClose}
      footer={
        <>
          <Button onClick={() => revoke.attempt()}>{t("companyTransfer.code.revoke")}</Button>
          <Button variant="primary" onClick={() => make.attempt()}>
            {t("companyTransfer.code.make")}
          </Button>
        </>
      }
    >
      <p className="text-muted">{t("companyTransfer.code.hint")}</p>
      {made && <CodeBox code={made.code} />}
      {made && (
        <p className="text-sm">
          {t("companyTransfer.code.until", { date: formatDateTime(made.expiresAt) })}
        </p>
      )}
    </Dialog>
  );
}
