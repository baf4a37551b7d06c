import { Card } from "@quorvex/ui/Card";
import { Form } from "@quorvex/ui/Form";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { type ReactNode, useLayoutEffect } from "react";
import { LeaveGuard } from "../../shared/components/LeaveGuard.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { usePayrollRun } from "./run/usePayrollRun.ts";
import type { RunInputs, WizardProps } from "./run/wizardProps.ts";
import { useRunData } from "./run/useRunData.ts";
import { RunActions, RunDialogs, RunPlaceholder, RunStep, RunStepper } from "./RunFrame.tsx";
import { RunPaymentDate } from "./RunPaymentDate.tsx";
import { texts } from "./texts.ts";

interface Notice {
  /** Shown above the list of employees. Calls `refresh` after a change that decides who can be paid. */
  renderNotice?: (refresh: () => void) => ReactNode;
}

function LoadedPage({ renderNotice, ...inputs }: RunInputs & Notice) {
  const t = useT(texts);
  const run = usePayrollRun(inputs);
  useLayoutEffect(() => {
    if (run.step === "review") document.querySelector("main")?.scrollTo({ top: 0 });
  }, [run.step]);
  return (
    <>
      {/* Around the payment date too: text that isn't a date stops Next. */}
      <Form onSubmit={run.handleNext} className="gap-5">
        <PageHeader
          title={t("createPayrollPage.title")}
          description={inputs.data.company.companyName}
          back={{ label: t("createPayrollPage.back"), onClick: inputs.onClose }}
          actions={<RunPaymentDate run={run} />}
        />
        <RunStepper run={run} />
        {run.step === "employees" && renderNotice?.(() => void run.refresh())}
        <RunStep run={run} variant="page" />
        {/* The padding at the right keeps the buttons clear of the chat bubble. */}
        <div className="sticky bottom-0 z-2 -mx-1 -mb-5 flex items-center gap-2 border-t bg-canvas py-3 pr-8 pl-1 lg:-mb-7">
          <RunActions run={run} />
        </div>
      </Form>
      <RunDialogs run={run} />
      <LeaveGuard
        isChanged={() => run.isUnsaved}
        keep={run.keep}
        title={t("leave.title")}
        message={t(run.submit.mayBeStored ? "leave.uncertain" : "leave.message")}
        confirmLabel={t("leave.confirm")}
        cancelLabel={t("leave.stay")}
      />
    </>
  );
}

/** The pay-run wizard as a page. */
export function CreatePayroll(props: WizardProps & Notice) {
  const t = useT(texts);
  const { load, refresh } = useRunData(props.companyId);
  return (
    <Page>
      {load.data ? (
        <LoadedPage key={props.companyId} {...props} data={load.data} refresh={refresh} />
      ) : (
        <>
          <PageHeader
            title={t("createPayrollPage.title")}
            description={props.companyName}
            back={{ label: t("createPayrollPage.back"), onClick: props.onClose }}
          />
          <Card flush>
            <RunPlaceholder load={load} />
          </Card>
        </>
      )}
    </Page>
  );
}
