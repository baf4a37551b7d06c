import type { EpsSettingsView } from "@quorvex/contracts/api/eps";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import type { useForm } from "@quorvex/ui/useForm.ts";
import { Link, useParams } from "react-router";
import { formatMoney } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import type { EpsForm } from "./epsRequest.ts";
import { texts } from "./texts.ts";

type Props = {
  form: ReturnType<typeof useForm<EpsForm>>;
  settings: EpsSettingsView;
  /** The CIS deductions that the year's EPSs have reported; undefined until they are loaded. */
  soFar: number | undefined;
};

/** Not shown to a company that can't report CIS deductions. One that signed up itself has no type yet. */
export function CisField({ form, settings, soFar }: Props) {
  const t = useT(texts);
  const { companyId } = useParams();
  const { companyType, limitedCompany: isLimited, utrValid } = settings;
  if (companyType && !isLimited) return null;
  const typeHint = (
    <>
      {t("eps.errors.EPS_CIS_NOT_LIMITED")}{" "}
      <Link className="link" to={`/company-details/${companyId}`}>
        {t("eps.form.chooseType")}
      </Link>
    </>
  );
  const limitedHint = utrValid
    ? t("eps.form.cisHint", { amount: formatMoney(soFar) })
    : t("eps.errors.EPS_CIS_NO_COTAXREF");
  return (
    <MoneyInput
      label={t("eps.form.cis")}
      disabled={!isLimited || !utrValid}
      hint={isLimited ? limitedHint : typeHint}
      {...form.field("cisSuffered")}
    />
  );
}
