import type { ReactNode } from "react";
import { ErrorState } from "../../components/ErrorState";
import { FormScreen } from "../../components/FormScreen";
import { LinkGate } from "../../components/LinkGate";
import type { SelectOption } from "../../components/SelectField";
import { Spinner } from "../../components/Spinner";
import { useEmployer } from "../../hooks/useActiveLink";
import { goBack, useParam } from "../../lib/navigation";
import { useEmployeeOptions } from "../requests/requestData";

interface GateProps<Ready> {
  title: string;
  children: (ready: Ready) => ReactNode;
}

/** Draws a form once the link is known and may send staff changes. */
export function StaffFormGate({ title, children }: GateProps<string>) {
  const employer = useEmployer();
  if (employer.linkId && employer.canStaffChanges) return children(employer.linkId);
  return (
    <FormScreen title={title} onBack={() => goBack()}>
      <LinkGate state={employer} isAllowed={false} />
    </FormScreen>
  );
}

export interface EmployeeFormProps {
  linkId: string;
  employees: SelectOption[];
  /** The employee whose card opened the form, or "". */
  openedId: string;
}

function WithEmployees({
  title,
  linkId,
  children,
}: GateProps<EmployeeFormProps> & { linkId: string }) {
  const openedId = useParam("id");
  const { options, isLoaded, error, refetch } = useEmployeeOptions(linkId, openedId);
  if (isLoaded) return children({ linkId, employees: options, openedId });
  return (
    <FormScreen title={title} onBack={() => goBack()}>
      {error ? <ErrorState onRetry={() => void refetch()} /> : <Spinner />}
    </FormScreen>
  );
}

/** For a form about an existing employee: it also waits for the list of employees. */
export function EmployeeFormGate(props: GateProps<EmployeeFormProps>) {
  return (
    <StaffFormGate title={props.title}>
      {(linkId) => <WithEmployees key={linkId} {...props} linkId={linkId} />}
    </StaffFormGate>
  );
}
