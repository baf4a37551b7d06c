/*
 * Lists the mail variables in a menu, grouped by category, and hands the chosen one to the caller
 * as a placeholder. It inserts nothing itself, so the caller decides where the text goes.
 */
import { AVAILABLE_VARIABLES, VARIABLE_CATEGORIES } from "@quorvex/rules/mail/variableCatalogue";
import { Button } from "@quorvex/ui/Button";
import { Menu, MenuGroup, MenuItem } from "@quorvex/ui/Menu";
import { Braces } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

type Props = {
  /**
   * Gets the key already wrapped in double braces: the key `companyNo` would arrive as
   * "{{companyNo}}". Callers must not add braces of their own.
   */
  onPick: (placeholder: string) => unknown;
  variant?: "ghost" | "secondary";
  className?: string;
};

export function VariableMenu({ onPick, variant = "ghost", className }: Props) {
  const t = useT(texts);
  return (
    <Menu
      trigger={
        <Button size="sm" variant={variant} icon={Braces} className={className}>
          {t("bodyEditor.variable")}
        </Button>
      }
    >
      {VARIABLE_CATEGORIES.map(({ id, labelKey }) => (
        <MenuGroup key={id} label={t(labelKey)}>
          {AVAILABLE_VARIABLES.filter(({ category }) => category === id).map((variable) => (
            <MenuItem key={variable.key} onClick={() => onPick(`{{${variable.key}}}`)}>
              {t(variable.labelKey)}
            </MenuItem>
          ))}
        </MenuGroup>
      ))}
    </Menu>
  );
}
