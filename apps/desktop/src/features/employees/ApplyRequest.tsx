import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { useT } from "../../shared/i18n/language.tsx";
import { CreateEmployeeModal } from "../employeeForms/CreateEmployeeModal.tsx";
import { EditEmployeeModal } from "../employeeForms/EditEmployeeModal.tsx";
import { fittedTo } from "./applyContext.ts";
import type { EmployeeRow } from "./employeeList.ts";
import { MarkAsLeaverModal } from "./MarkAsLeaverModal.tsx";
import { texts } from "./texts.ts";
import { UnmappedValues } from "./UnmappedValues.tsx";
import { useApplyContext } from "./useApplyContext.ts";

interface Props {
  companyId: string;
  /** Undefined while the list loads. */
  employees: EmployeeRow[] | undefined;
  onChanged: () => void;
}

/** The button that was pressed is at the end of a long form. */
const scrollTo = (box: HTMLElement | null) => box?.scrollIntoView({ block: "nearest" });

/** Opens the dialog of the phone-app request that the page was opened for, filled in from it. */
export function ApplyRequest({ companyId, employees, onChanged }: Props) {
  const t = useT(texts);
  const { context: asked, drop, maySave, notSaved, markApplied, ...marking } = useApplyContext();
  const { markAgain } = marking;

  function onClose() {
    drop();
    onChanged();
  }

  function dialog() {
    if (!asked || !employees) return null;
    const employee = employees.find(({ _id }) => _id === asked.employeeId);
    const context = fittedTo(asked, employee);
    const notice = (
      <>
        {notSaved && (
          <div ref={scrollTo}>
            <Banner tone="danger">{notSaved}</Banner>
          </div>
        )}
        <UnmappedValues context={context} />
      </>
    );
    const shared = { notice, maySave, onClose };
    if (context.kind === "starter") {
      return (
        <CreateEmployeeModal
          {...shared}
          companyId={companyId}
          initialValues={context.mapped}
          onCreated={() => markApplied()}
        />
      );
    }
    if (employee?.status !== "active") {
      return (
        <Banner tone="warning" onClose={drop}>
          {t("employees.apply.notFound")}
        </Banner>
      );
    }
    const onSaved = () => markApplied(employee._id);
    return context.kind === "leaver" ? (
      <MarkAsLeaverModal
        {...shared}
        employee={employee}
        initial={context.initial}
        onMarked={onSaved}
      />
    ) : (
      <EditEmployeeModal
        {...shared}
        employeeData={employee}
        overrides={context.overrides}
        onSaved={onSaved}
      />
    );
  }

  return (
    <>
      {marking.isClosedMeanwhile && (
        <Banner tone="warning">{t("employees.apply.closedMeanwhile")}</Banner>
      )}
      {markAgain && (
        <Banner
          tone="warning"
          title={t("employees.apply.markFailedTitle")}
          actions={
            <Button size="sm" onClick={markAgain}>
              {t("employees.apply.markAgain")}
            </Button>
          }
        >
          {t("employees.apply.markFailedText")}
        </Banner>
      )}
      {dialog()}
    </>
  );
}
