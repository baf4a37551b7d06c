import { InputButton } from "@quorvex/ui/TextInput";
import { WandSparkles } from "lucide-react";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";

type Props = { companyId: string; onSuggested: (payrollId: string) => void };

/** Asks for the company's next free ID. A failure leaves the field as it is. */
export function SuggestIdButton({ companyId, onSuggested }: Props) {
  const t = useT(texts);
  const suggest = useAction(
    async () => {
      const { data } = await employeesAPI.getNextPayrollId(companyId);
      if (data.payrollId) onSuggested(data.payrollId);
    },
    { onError: "inline" },
  );
  return (
    <InputButton
      aria-label={t("payrollId.suggest")}
      title={t("payrollId.suggest")}
      icon={WandSparkles}
      onClick={() => suggest.attempt()}
    />
  );
}
