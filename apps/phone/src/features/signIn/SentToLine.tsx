import { AppText } from "../../components/AppText";
import { useT } from "../../i18n/language";

/** "We sent a code to …", with the address in bold. */
export function SentToLine({ email }: { email: string }) {
  const [before, after] = useT()("auth.weSentCodeTo").split("{email}");
  return (
    <AppText variant="sub" color="text2" style={{ flexShrink: 1 }}>
      {before}
      <AppText variant="sub" weight={700}>
        {email}
      </AppText>
      {after}
    </AppText>
  );
}
