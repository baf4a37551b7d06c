import type { EpsSettingsChanges, EpsView } from "@quorvex/contracts/api/eps";
import type { RtiSettings } from "@quorvex/contracts/company";
import type { EpsInput } from "@quorvex/contracts/eps";
import { idText } from "@quorvex/rules/rti/fieldText";
import { toast } from "@quorvex/ui/toast.ts";
import { useEffect, useState } from "react";
import { epsAPI } from "../../shared/api/services/payroll.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useOpenDirectorYears } from "../../shared/hooks/useOpenDirectorYears.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useLiveReload } from "../../shared/realtime/useLive.ts";
import { epsErrorText, recheckProblem } from "./epsTexts.ts";
import { endsTheYear } from "./openDirectors.ts";
import { texts } from "./texts.ts";

const TYPING_PAUSE_MS = 300;
const LONG_TOAST = { durationMs: 9000 };

export type ListedEps = Omit<EpsView, "epsJSON">;
export type ConfirmKind = "submit" | "delete" | "stuck";

/** The server's view of the EPS that the request would make. `isCurrent` is false while it is of an older request. */
function usePreview(companyId: string, request: EpsInput) {
  const typed = JSON.stringify(request);
  const [asked, setAsked] = useState(typed);
  useEffect(() => {
    const timer = setTimeout(setAsked, TYPING_PAUSE_MS, typed);
    return () => clearTimeout(timer);
  }, [typed]);
  const load = useLoad(
    async () => (await epsAPI.preview(companyId, request)).data,
    [companyId, request.taxYearStart],
    { view: asked },
  );
  return { ...load, isCurrent: asked === typed && !load.isFetching && !load.error };
}

/** The page's data and actions. One action runs at a time. */
export function useEps(companyId: string, request: EpsInput) {
  const t = useT(texts);
  const year = request.taxYearStart;
  const settings = useLoad(async () => (await epsAPI.getSettings(companyId)).data, [companyId]);
  const list = useLoad(async () => (await epsAPI.list(companyId, year)).data, [companyId, year]);
  const preview = usePreview(companyId, request);
  const openDirectors = useOpenDirectorYears(companyId, year, endsTheYear(request));

  function reload() {
    list.reload();
    preview.reload();
  }
  useLiveReload("submission:update", reload, (event) => event.companyId === companyId);

  const action = useAction((work: () => Promise<void>) => work(), {
    onError: (failure) => {
      toast.error(epsErrorText(failure, t), LONG_TOAST);
      list.reload();
    },
  });

  const saveSettings = (changesTo: (stored: RtiSettings) => EpsSettingsChanges) =>
    action.attempt(async () => {
      // The years are saved together, and a colleague may have saved one since this page was opened.
      const { rtiSettings } = (await epsAPI.getSettings(companyId)).data;
      await epsAPI.saveSettings(companyId, changesTo(rtiSettings));
      toast.success(t("eps.settings.saved"));
      settings.reload();
      preview.reload();
    });

  const create = () =>
    action.attempt(async () => {
      const { data } = await epsAPI.create(companyId, request);
      if (data.submissionStatus === "ready") toast.success(t("eps.createdReady"));
      else toast.error(t("eps.createdDraft"), LONG_TOAST);
      reload();
    });

  const recheck = (eps: ListedEps) =>
    action.attempt(async () => {
      const { data, check } = await epsAPI.revalidate(companyId, idText(eps._id));
      const problem = recheckProblem(check, data.epsValidation, t);
      if (problem) toast.error(problem, LONG_TOAST);
      else if (data.submissionStatus === "ready") toast.success(t("eps.recheckReady"));
      list.reload();
    });

  const doConfirm = (kind: ConfirmKind, eps: ListedEps) =>
    action.attempt(async () => {
      const id = idText(eps._id);
      if (kind === "submit") {
        await epsAPI.submit(companyId, id);
        toast.success(t("eps.queued"));
      } else if (kind === "delete") {
        await epsAPI.remove(companyId, id);
        toast.success(t("eps.deleted"));
      } else {
        await epsAPI.resolveStuck(companyId, id, { action: "resend", confirmNotReceived: true });
        toast.success(t("eps.madeReady"));
      }
      reload();
    });

  return {
    settings,
    list,
    preview,
    openDirectors,
    busy: action.pending,
    saveSettings,
    create,
    recheck,
    doConfirm,
  };
}

export type EpsController = ReturnType<typeof useEps>;
