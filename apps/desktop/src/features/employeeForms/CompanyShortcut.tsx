/*
 * Asks for one of two pension relief methods and saves it to the company. The choice starts empty,
 * so the user has to pick one before the save button works, and the dialog closes once the server
 * has accepted it.
 */
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/**
 * Each value is used twice: it is sent to the server as it stands, and it completes the `relief.`
 * text key of its radio label. A new method therefore needs a text as well.
 */
const METHODS = ["net_pay", "relief_at_source"] as const;
type Method = (typeof METHODS)[number];

/** Sets the pension relief method of a company that has none. */
export function CompanyShortcut(props: { companyId: string; onClose: () => void }) {
  const t = useT(texts);
  const [method, setMethod] = useState<Method>();
  const save = useAction(
    async (chosen: Method) => {
      // Awaited before closing, so a failed save leaves the dialog open with the choice intact and
      // the error shown inline.
      await companiesAPI.savePensionScheme(props.companyId, chosen);
      props.onClose();
    },
    { onError: "inline" },
  );
  return (
    <Dialog
      title={t("relief.title")}
      onClose={props.onClose}
      onSubmit={() => method && save.attempt(method)}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary" disabled={!method}>
            {t("common.save")}
          </Button>
        </>
      }
    >
      <FormError>{serverErrorText(save.error, t)}</FormError>
      <RadioGroup
        label={t("relief.question")}
        options={METHODS.map((value) => ({ value, label: t(`relief.${value}`) }))}
        value={method}
        onChange={setMethod}
      />
    </Dialog>
  );
}
