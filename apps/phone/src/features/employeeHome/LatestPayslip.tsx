import type { PubSummary } from "@quorvex/contracts/api/mobile/payslips";
import { router } from "expo-router";
import { useState } from "react";
import { AppText } from "../../components/AppText";
import { Card } from "../../components/Card";
import { Footnote } from "../../components/Footnote";
import { IconButton } from "../../components/IconButton";
import { IconTile } from "../../components/IconTile";
import { Money } from "../../components/Money";
import { Column } from "../../components/Stack";
import { Touchable } from "../../components/Touchable";
import { useT } from "../../i18n/language";
import { PATHS } from "../../lib/paths";
import { payDateLine, takeHomeLine } from "../../lib/payPeriod";
import { useTheme } from "../../theme/ThemeProvider";

/** The home's hero. */
export function LatestPayslip({ payslip }: { payslip: PubSummary | null }) {
  const t = useT();
  const { space, size } = useTheme();
  const [isHidden, setIsHidden] = useState(false);
  if (!payslip) {
    return (
      <Card lift>
        <Column gap={8} center style={{ paddingVertical: space.scale[8] }}>
          <IconTile icon="receipt" />
          <AppText variant="sheetTitle">{t("payslips.noPayslipsTitle")}</AppText>
          <Footnote>{t("payslips.noPayslipsBody")}</Footnote>
        </Column>
      </Card>
    );
  }
  const paid = payDateLine(payslip.period.paymentDate, t);
  return (
    <Card lift padded={false}>
      <Touchable
        style={{ gap: space.scale[8], padding: space.cardPad }}
        onPress={() => router.push(`${PATHS.payslips}/${payslip.pubId}`)}
      >
        <AppText variant="sub" color="text2" style={{ paddingRight: size.iconBtn }}>
          {takeHomeLine(payslip.period, t)}
        </AppText>
        {isHidden ? (
          <AppText variant="amount" role="img" aria-label={t("payslips.amountHidden")}>
            £••••
          </AppText>
        ) : (
          <Money big value={payslip.net} />
        )}
        {paid !== "" && <Footnote>{paid}</Footnote>}
        <AppText variant="link" color="accent">{`${t("payslips.viewPayslip")} ›`}</AppText>
      </Touchable>
      {/* Beside the card's press area, since buttons can't be nested. */}
      <IconButton
        icon="eye"
        color={isHidden ? "accent" : "text2"}
        label={t(isHidden ? "payslips.showAmount" : "payslips.hideAmount")}
        onPress={() => setIsHidden(!isHidden)}
        style={{ position: "absolute", top: space.scale[4], right: space.scale[6] }}
      />
    </Card>
  );
}
