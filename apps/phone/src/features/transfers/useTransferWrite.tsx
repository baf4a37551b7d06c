import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import type { Translator } from "../../i18n/translate";
import { useState } from "react";
import { listTransfers } from "../../api/transfers";
import { ErrorLine } from "../../components/ErrorLine";
import { useBusy } from "../../hooks/useBusy";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { applyInvalidation, invalidationFor } from "../../lib/notificationRoute";
import { useStepUp } from "../stepUp/useStepUp";

export const refusalText = (error: unknown, t: Translator): string =>
  errorText(error, t, {
    TRANSFER_TARGET_NOT_FOUND: t("transfers.errTargetNotFound"),
    TRANSFER_ALREADY_YOURS: t("transfers.errAlreadyYours"),
    TRANSFER_RATE: t("transfers.errRate"),
    TRANSFER_DIRECTOR_TOO_NEW: t("transfers.errTooNew"),
  });

export const useTransfers = (linkId: string | null) =>
  useLinkQuery(linkId, `transfers:${linkId}`, listTransfers);

/** A write behind the step-up sheet. Draw `feedback`: it holds the sheet and the line for a failure. */
export function useTransferWrite() {
  const t = useT();
  const stepUp = useStepUp();
  const [isBusy, run] = useBusy();
  const [failure, setFailure] = useState("");

  function write(action: StepUpAction, send: (stepUpToken: string) => Promise<unknown>): void {
    setFailure("");
    stepUp.confirm(action, (token) =>
      run(async () => {
        try {
          await send(token);
          applyInvalidation(invalidationFor({ type: "transfer_update" }));
        } catch (error) {
          setFailure(refusalText(error, t));
        }
      }),
    );
  }

  const feedback = (
    <>
      <ErrorLine text={failure} />
      {stepUp.sheet}
    </>
  );
  return { write, isBusy, feedback };
}
