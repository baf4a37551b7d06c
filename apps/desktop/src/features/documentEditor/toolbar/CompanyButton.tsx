/*
 * Puts the company menu behind a toolbar button and keeps the template dialog as a sibling of that
 * menu. The company, the card type and their handlers come in through `choice`; the only state
 * held here is whether the dialog is open. Picking a company closes the menu and goes on to
 * `choice`, while the template entry swaps the menu for the dialog.
 */
import { Building2 } from "lucide-react";
import { useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { TemplateModal } from "../cards/TemplateModal.tsx";
import { texts } from "../texts.ts";
import type { CompanyChoice } from "../useCompanyChoice.ts";
import { CompanyMenu } from "./CompanyMenu.tsx";
import { ToolMenu } from "./ToolMenu.tsx";

export function CompanyButton({ choice }: { choice: CompanyChoice }) {
  const t = useT(texts);
  const [isChoosingType, setChoosingType] = useState(false);
  // Undefined only while no company is chosen. A chosen company with an empty name gives "—", so
  // the button doesn't fall back to the prompt.
  const name = choice.company && (choice.company.companyName || "—");
  const prompt = t("documentEditor.toolbar.company");
  return (
    <>
      <ToolMenu
        label={name ? t("documentEditor.toolbar.chosenCompany", { name }) : prompt}
        icon={Building2}
        text={<span className="max-w-40 truncate">{name ?? prompt}</span>}
        align="end"
        className="flex h-120 w-80 flex-col gap-2 p-2"
      >
        {(close) => (
          <CompanyMenu
            companies={choice.companies}
            notice={choice.notice}
            selected={choice.company}
            cardType={choice.cardType}
            onCompanySelect={(company) => {
              close();
              choice.handleCompanySelect(company);
            }}
            onTemplateModalOpen={() => {
              // The dialog is rendered beside ToolMenu, not inside it, so closing the menu doesn't
              // take it away.
              close();
              setChoosingType(true);
            }}
          />
        )}
      </ToolMenu>
      {isChoosingType && (
        <TemplateModal
          selectedCardType={choice.cardType}
          onCardTypeSelect={choice.handleCardTypeSelect}
          onClose={() => setChoosingType(false)}
        />
      )}
    </>
  );
}
