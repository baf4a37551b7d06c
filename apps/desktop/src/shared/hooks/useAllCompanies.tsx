import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { serverErrorText } from "../api/serverErrorText.ts";
import { companiesAPI } from "../api/services/companies.ts";
import { useT } from "../i18n/language.tsx";
import { sharedTexts } from "../i18n/translate.ts";
import { useAppSelector } from "../state/hooks.ts";
import { useLoad } from "./useLoad.ts";

const QUERY = { page: 1, limit: 1_000, status: "active" } as const;

/**
 * Every active company, for pickers. Until they arrive, and if the request fails, the store's one page: it can be a
 * part of them, or empty. So show `notice` wherever a company is chosen. It is null unless the request has failed.
 */
export function useAllCompanies(enabled = true) {
  const t = useT(sharedTexts);
  const stored = useAppSelector((state) => state.companies.companies);
  const load = useLoad((signal) => companiesAPI.getAll(QUERY, { signal }), [], { enabled });
  const notice = load.error && (
    <Banner
      tone="danger"
      actions={
        <Button size="sm" onClick={load.reload}>
          {t("common.retry")}
        </Button>
      }
    >
      {t("companyListFailed", { reason: serverErrorText(load.error, t) })}
    </Banner>
  );
  return { companies: load.data?.data ?? stored, notice };
}
