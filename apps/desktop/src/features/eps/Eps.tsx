import { ukToday } from "@quorvex/rules/calendar/days";
import { monthDueNext, taxYearStartOf, yearReportedNext } from "@quorvex/rules/rti/epsCalendar";
import { Card } from "@quorvex/ui/Card";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { DataView } from "@quorvex/ui/DataView";
import { hasUnsavedInput } from "@quorvex/ui/Dialog";
import { Form } from "@quorvex/ui/Form";
import { Page } from "@quorvex/ui/Page";
import { Tabs } from "@quorvex/ui/Tabs";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import { type Location, useLocation, useParams } from "react-router";
import { useMayLeave } from "../../shared/components/LeaveGuard.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { yearLedTo } from "../../shared/notices/noticeTarget.ts";
import { CompanyYearHeader } from "../payroll/CompanyYearHeader.tsx";
import { EpsFields } from "./EpsFields.tsx";
import { EpsList } from "./EpsList.tsx";
import { EpsPreviewCard } from "./EpsPreviewCard.tsx";
import { EMPTY_FORM, epsRequestOf, formOf } from "./epsRequest.ts";
import { EpsSettingsForm } from "./EpsSettingsForm.tsx";
import { epsErrorText } from "./epsTexts.ts";
import { texts } from "./texts.ts";
import { type ListedEps, useEps } from "./useEps.ts";

const periodOf = (year: number) => ({ year, month: monthDueNext(year, ukToday()) });

const isUnsaved = ({ current }: RefObject<HTMLElement | null>) =>
  current !== null && hasUnsavedInput(current);

export default function Eps() {
  const t = useT(texts);
  const { companyId = "" } = useParams();
  const location = useLocation();
  const [period, setPeriod] = useState(() => {
    const named = yearLedTo(location);
    return named === null ? null : periodOf(named);
  });
  const { year, month } = period ?? periodOf(yearReportedNext(ukToday()));
  const [tab, setTab] = useState<"summaries" | "settings">("summaries");
  const form = useForm(EMPTY_FORM, ({ schemeCeased, dateCeased }) => ({
    dateCeased: schemeCeased && !dateCeased && t("eps.form.dateCeasedRequired"),
  }));
  const controller = useEps(companyId, epsRequestOf(form.values, year, month));
  const { settings, preview } = controller;
  const history = preview.data?.figures?.history;
  const mayLeave = useMayLeave();

  // In April last year's EPS is due next, but not from a company that paid nobody here last year.
  const thisYear = taxYearStartOf(ukToday());
  const isYearBefore = period === null && year !== thisYear;
  if (isYearBefore && preview.data?.figures?.payrollMonths.length === 0) {
    setPeriod(periodOf(thisYear));
  }
  const isYearKnown = !isYearBefore || Boolean(preview.data ?? preview.error);

  const figuresTab = useRef<HTMLDivElement>(null);
  const settingsTab = useRef<HTMLDivElement>(null);

  async function create() {
    if (isUnsaved(settingsTab)) {
      setTab("settings");
      toast.warning(t("eps.settings.saveFirst"));
      return;
    }
    if (!(await controller.create())) return;
    form.reset(EMPTY_FORM);
    // To the new EPS above the form, which still has to be sent.
    figuresTab.current?.scrollIntoView();
  }

  async function changeYear(chosen: number) {
    // Without typed figures, the settings of the year are asked about.
    if (!(await mayLeave(isUnsaved(figuresTab) || undefined))) return;
    form.reset(EMPTY_FORM);
    setPeriod(periodOf(chosen));
  }

  // A notice can lead here while the page is open.
  const followNotice = useEffectEvent((to: Location) => {
    const named = yearLedTo(to);
    if (named !== null && named !== year) void changeYear(named);
  });
  useEffect(() => followNotice(location), [location]);

  const showMonth = (chosen: number) => setPeriod({ year, month: chosen });

  /** Only one EPS of a year can be open, so the one for the closed month makes room. */
  async function moveToMonth(eps: ListedEps, openMonth: number) {
    if (!(await controller.doConfirm("delete", eps))) return;
    form.reset(formOf(eps.input));
    showMonth(openMonth);
  }

  return (
    <Page>
      <CompanyYearHeader
        title={t("eps.title")}
        companyId={companyId}
        year={year}
        onYearChange={(chosen) => void changeYear(chosen)}
      />
      <DataView
        data={isYearKnown ? settings.data : undefined}
        error={epsErrorText(settings.error, t)}
        onRetry={settings.reload}
      >
        {(view) => (
          <Tabs
            label={t("eps.title")}
            value={tab}
            onChange={setTab}
            tabs={[
              { value: "summaries", label: t("eps.summaries") },
              { value: "settings", label: t("eps.settings.title") },
            ]}
          >
            {/* Both tabs stay mounted, so that unsaved settings survive a look at the preview. */}
            <div ref={figuresTab} hidden={tab !== "summaries"} className="flex flex-col gap-5">
              <EpsList controller={controller} onMove={moveToMonth} />
              <Form
                key={year}
                onSubmit={form.submit(create)}
                isChanged={hasChanges(form.values, EMPTY_FORM)}
              >
                <div className="grid items-start gap-5 @4xl:grid-cols-[3fr_2fr]">
                  <Card title={t("eps.form.title")} description={t("eps.form.description")}>
                    <EpsFields
                      form={form}
                      year={year}
                      month={month}
                      onMonthChange={showMonth}
                      settings={view}
                      cisSoFar={history && (history.cisLast ?? 0)}
                    />
                  </Card>
                  <EpsPreviewCard controller={controller} year={year} onMonthChange={showMonth} />
                </div>
              </Form>
            </div>
            <div ref={settingsTab} hidden={tab !== "settings"}>
              <EpsSettingsForm saved={view} year={year} controller={controller} />
            </div>
          </Tabs>
        )}
      </DataView>
    </Page>
  );
}
