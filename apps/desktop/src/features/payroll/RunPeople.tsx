import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

interface Props {
  /** May hold only the first of the `count` people. */
  names: readonly string[];
  count: number;
  /** Under a heading that says "Employees", the number is enough. */
  hasHeading?: boolean;
}

/** Who a run pays. */
export function RunPeople({ names, count, hasHeading = false }: Props) {
  const t = useT(texts);
  if (names.length === 0) return <span>{t("banner.employeeCount", { count })}</span>;
  if (count === 1) return <span>{names[0]}</span>;
  const lines = names.map((name) => `• ${name}`);
  if (count > names.length) lines.push(t("banner.andMore", { count: count - names.length }));
  return (
    <span
      title={lines.join("\n")}
      className="cursor-help whitespace-nowrap underline decoration-dotted underline-offset-3"
    >
      {hasHeading ? count : t("banner.employees", { count })}
    </span>
  );
}
