/**
 * Shows the HMRC logo 13mm high, with the filter turning it black.
 */
export function HmrcLogo() {
  return (
    <img
      src="/hmrc-logo.png"
      alt="HM Revenue & Customs"
      style={{ height: "13mm", maxWidth: "none", filter: "brightness(0)" }}
    />
  );
}
