import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { monthDueNext } from "@quorvex/rules/rti/epsCalendar";
import { Card } from "@quorvex/ui/Card";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { DataView } from "@quorvex/ui/DataView";
import { Form } from "@quorvex/ui/Form";
import { Page } from "@quorvex/ui/Page";
import { Tabs } from "@quorvex/ui/Tabs";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { useParams } from "react-router";
import { useMayLeave } from "../../shared/components/LeaveGuard.tsx";
import { useT } from "../../shared/i18n/language.tsx";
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

export default function Eps() {
  const t = useT(texts);
  const { companyId = "" } = useParams();
  const [{ year, month }, setPeriod] = useState(() => periodOf(taxYearOf(ukToday()).startYear));
  const [tab, setTab] = useState<"summaries" | "settings">("summaries");
  const form = useForm(EMPTY_FORM, ({ schemeCeased, dateCeased }) => ({
    dateCeased: schemeCeased && !dateCeased && t("eps.form.dateCeasedRequired"),
  }));
  const controller = useEps(companyId, epsRequestOf(form.values, year, month));
  const { settings } = controller;
  const mayLeave = useMayLeave();

  async function create() {
    if (await controller.create()) form.reset(EMPTY_FORM);
  }

  async function changeYear(chosen: number) {
    if (await mayLeave()) setPeriod(periodOf(chosen));
  }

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
        data={settings.data}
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
            <div hidden={tab !== "summaries"} className="flex flex-col gap-5">
              <EpsList controller={controller} onMove={moveToMonth} />
              <Form onSubmit={form.submit(create)} isChanged={hasChanges(form.values, EMPTY_FORM)}>
                <div className="grid items-start gap-5 @4xl:grid-cols-[3fr_2fr]">
                  <Card title={t("eps.form.title")} description={t("eps.form.description")}>
                    <EpsFields
                      form={form}
                      year={year}
                      month={month}
                      onMonthChange={showMonth}
                      settings={view}
                    />
                  </Card>
                  <EpsPreviewCard controller={controller} onMonthChange={showMonth} />
                </div>
              </Form>
            </div>
            <div hidden={tab !== "settings"}>
              <EpsSettingsForm saved={view.rtiSettings} year={year} controller={controller} />
            </div>
          </Tabs>
        )}
      </DataView>
    </Page>
  );
}
