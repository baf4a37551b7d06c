import { useNavigate, useParams } from "react-router";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { CreatePayroll } from "../payRunWizard/CreatePayroll.tsx";

export default function NewPayRunPage() {
  const navigate = useNavigate();
  const { companyId = "" } = useParams();
  const company = useLoad(() => companiesAPI.getById(companyId), [companyId]).data?.data;
  return (
    <CreatePayroll
      companyId={companyId}
      companyName={company?.companyName}
      onClose={() => void navigate(`/payroll/${companyId}`)}
    />
  );
}
