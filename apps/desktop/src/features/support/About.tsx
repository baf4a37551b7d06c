/*
 * Shows what copy of the app is running: its version, calculation revision, server and the tax
 * years it has rates for, then a list of features and links to the guide and support pages. It
 * loads nothing itself: the values come from constants and the shared tax configuration.
 */
import { Card } from "@quorvex/ui/Card";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Logo } from "@quorvex/ui/Logo";
import { buttonClass } from "@quorvex/ui/styles.ts";
import { Link } from "react-router";
import { API_CONFIG, APP_VERSION, CLIENT_REV } from "../../shared/api/config.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { useNow } from "../../shared/hooks/useNow.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { ratesTaxYears } from "../../shared/taxConfig/taxConfig.ts";
import { texts } from "./texts.ts";

export function About() {
  const t = useT(texts);
  const year = new Date(useNow()).getFullYear();
  // The server row shows just the host, with its port if one is given. URL.parse gives null for
  // text that is no URL, and the host can be empty, so in both cases the row shows the whole
  // configured text instead.
  const rows = [
    { label: t("aboutPage.version"), value: APP_VERSION },
    { label: t("aboutPage.calcRevision"), value: CLIENT_REV },
    {
      label: t("aboutPage.server"),
      value: URL.parse(API_CONFIG.BASE_URL)?.host || API_CONFIG.BASE_URL,
    },
    { label: t("aboutPage.taxYears"), value: ratesTaxYears().map(formatTaxYear).join(", ") },
  ];
  return (
    <>
      <div className="flex flex-col gap-2">
        <Logo />
        <p className="text-muted">{t("aboutPage.subtitle")}</p>
      </div>
      <Card title={t("aboutPage.thisCopy")}>
        <DescriptionList items={rows} />
        <p className="text-sm text-muted">{t("aboutPage.updateNote")}</p>
      </Card>
      <Card title={t("aboutPage.whatItDoes")}>
        <ul className="list-disc space-y-1 pl-5">
          {t("aboutPage.features").map((feature) => (
            <li key={feature}>{feature}</li>
          ))}
        </ul>
      </Card>
      <Card title={t("aboutPage.help")}>
        <div className="flex gap-2">
          <Link to="/guide" className={buttonClass("secondary")}>
            {t("aboutPage.guide")}
          </Link>
          <Link to="/support" className={buttonClass("secondary")}>
            {t("aboutPage.support")}
          </Link>
        </div>
        <p className="text-sm text-muted">{`© ${year} Quorvex. ${t("aboutPage.rights")}`}</p>
      </Card>
    </>
  );
}
