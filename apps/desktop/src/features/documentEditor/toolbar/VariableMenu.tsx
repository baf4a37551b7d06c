/*
 * Shows the variables on offer in two columns, one for the selected company and one for the own
 * company. A single list is filtered by isOffered and then split by isOwnVariable. A click passes
 * the name to the parent, which does the inserting.
 */
import { ClipboardPaste } from "lucide-react";
import { useT } from "../../../shared/i18n/language.tsx";
import { isOffered, variableDescriptionsOf } from "../companies.ts";
import { isOwnVariable } from "../page/variables.ts";
import { texts } from "../texts.ts";
import { Choice } from "./ToolMenu.tsx";

export function VariableMenu({ onVariableSelect }: { onVariableSelect: (name: string) => void }) {
  const t = useT(texts);
  // Built on each render, so the descriptions follow the current language. The order of the
  // entries is also their order within a column.
  const variables = Object.entries(variableDescriptionsOf(t)).filter(([name]) => isOffered(name));
  return (
    <div className="grid grid-cols-2 divide-x">
      {(["selectedCompany", "ownCompany"] as const).map((section) => {
        // Lets one filter serve both columns: it keeps the names whose isOwnVariable result equals
        // this flag.
        const isOwn = section === "ownCompany";
        // A variable `x` is shown as `{{x}}`, but `onVariableSelect` gets the bare `x`. Its
        // description appears only as the tooltip.
        return (
          <section key={section} className="w-56 first:pr-1.5 last:pl-1.5">
            <h2 className="px-2 py-1.5 text-xs font-medium text-subtle">
              {t(`documentEditor.variables.${section}`)}
            </h2>
            {variables
              .filter(([name]) => isOwnVariable(name) === isOwn)
              .map(([name, description]) => (
                <Choice
                  key={name}
                  icon={ClipboardPaste}
                  title={description}
                  className={isOwn ? "own-variable" : undefined}
                  onClick={() => onVariableSelect(name)}
                >
                  <code className="text-xs">{`{{${name}}}`}</code>
                </Choice>
              ))}
          </section>
        );
      })}
    </div>
  );
}
