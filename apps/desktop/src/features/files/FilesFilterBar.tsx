import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { SearchInput } from "@quorvex/ui/TextInput";
import { X } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { resetFilters, selectFilesFilters, setFilter } from "../../shared/state/slices/files.ts";
import { texts } from "./texts.ts";

const OFFICE = "application/vnd.openxmlformats-officedocument";

/** The server matches each as the start of the stored type. */
const TYPES = [
  ["all", ""],
  ["pdf", "application/pdf"],
  ["images", "image/"],
  ["word", `${OFFICE}.wordprocessingml`],
  ["spreadsheets", `${OFFICE}.spreadsheetml`],
  ["csv", "text/csv"],
  ["text", "text/plain"],
] as const;

export function FilesFilterBar() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { search = "", mime = "", companyId, employeeId } = useAppSelector(selectFilesFilters);
  return (
    <>
      <SearchInput
        className="max-w-72 min-w-40 flex-1"
        label={t("filesModule.filter.searchPlaceholder")}
        value={search}
        onChange={(typed) => dispatch(setFilter({ search: typed }))}
      />
      <CustomSelect
        hideLabel
        className="w-44"
        label={t("filesModule.filter.type")}
        options={TYPES.map(([key, value]) => ({
          value,
          label: t(`filesModule.filter.types.${key}`),
        }))}
        value={mime}
        onChange={(prefix) => dispatch(setFilter({ mime: prefix }))}
      />
      {[search, mime, companyId, employeeId].some(Boolean) && (
        <Button variant="ghost" icon={X} onClick={() => dispatch(resetFilters())}>
          {t("filesModule.filter.reset")}
        </Button>
      )}
    </>
  );
}
