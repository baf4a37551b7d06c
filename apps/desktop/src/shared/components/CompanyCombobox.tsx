import { Combobox } from "@quorvex/ui/Combobox";
import type { ComponentProps } from "react";
import { useAllCompanies } from "../hooks/useAllCompanies.tsx";

type CompanyComboboxProps = Omit<ComponentProps<typeof Combobox>, "options"> & {
  /** The record's stored company, which stays selectable even if it is no longer active. */
  current?: { _id: string; companyName: string } | null;
};

export function CompanyCombobox({ current, ...props }: CompanyComboboxProps) {
  const { companies, notice } = useAllCompanies();
  const isListed = companies.some(({ _id }) => _id === current?._id);
  const options = [...(current && !isListed ? [current] : []), ...companies].map(
    ({ _id, companyName = "" }) => ({ value: _id, label: companyName }),
  );
  return <Combobox hint={notice} {...props} options={options} />;
}
