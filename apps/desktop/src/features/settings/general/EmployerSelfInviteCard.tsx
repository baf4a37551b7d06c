/*
 * Lists the employer's companies and lets the employer invite the address stored on each one to
 * mobile access, with the role of owner. The card loads the list once, and each row then runs its
 * own invitation and remembers its own result. No row depends on another, so several invitations
 * can be under way together.
 */
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { toast } from "@quorvex/ui/toast.ts";
import { Check } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { companiesAPI } from "../../../shared/api/services/companies.ts";
import { mobileAccessAPI } from "../../../shared/api/services/phone.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type CompanyRecord, storedText } from "../../companies/companyFields.ts";
import { texts } from "../texts.ts";

export function EmployerSelfInviteCard() {
  const t = useT(texts);
  // Asks for up to 1000 companies in a single request. No further pages are fetched, so that
  // number is the most this card can list.
  const companies = useLoad(async () => (await companiesAPI.getAll({ limit: 1000 })).data, []);
  return (
    <Card flush title={t("mobileAccess.self.title")} description={t("mobileAccess.self.subtitle")}>
      <DataView
        data={companies.data}
        error={serverErrorText(companies.error, t, t("mobileAccess.loadError"))}
        onRetry={companies.reload}
        empty={<p className="p-5 text-muted">{t("mobileAccess.self.none")}</p>}
      >
        {(rows) => (
          <ul className="divide-y">
            {rows.map((company) => (
              <CompanyRow key={company._id} company={company} />
            ))}
          </ul>
        )}
      </DataView>
    </Card>
  );
}

/**
 * A component of its own, because each company needs a separate action and a separate invited
 * flag, and hooks can't be called inside the map.
 */
function CompanyRow({ company }: { company: CompanyRecord }) {
  const t = useT(texts);
  // An empty address disables the button and shows a note in its place, so no invitation goes out
  // without an address.
  const email = storedText(company.companyEmail);
  // Known only to this mounted row and not read from the server. Once the card is mounted again,
  // the button is back.
  const [isInvited, setInvited] = useState(false);
  // The fallback is the text for a failure that has no more specific one.
  const invite = useAction(
    async () => {
      // The badge replaces the button only after the request has succeeded. After a failure the
      // button stays, so the user can try again.
      await mobileAccessAPI.inviteContact(company._id, { email, role: "owner" });
      setInvited(true);
      toast.success(t("mobileAccess.invite.sent"));
    },
    { fallback: t("mobileAccess.invite.error") },
  );
  return (
    <li className="flex items-center gap-3 px-5 py-3">
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium">{company.companyName}</p>
        <p className="truncate text-sm text-muted">{email || t("mobileAccess.self.noEmail")}</p>
      </div>
      {isInvited ? (
        <Badge tone="success" icon={Check}>
          {t("mobileAccess.self.invited")}
        </Badge>
      ) : (
        <Button size="sm" disabled={!email} onClick={() => invite.attempt()}>
          {t("mobileAccess.self.invite")}
        </Button>
      )}
    </li>
  );
}
