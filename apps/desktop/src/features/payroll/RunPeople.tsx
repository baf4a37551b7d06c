import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** Who a run pays. `names` may hold only the first of the `count` people. */
export function RunPeople({ names, count }: { names: readonly string[]; count: number }) {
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
      {t("banner.employees", { count })}
    </span>
  );
}
