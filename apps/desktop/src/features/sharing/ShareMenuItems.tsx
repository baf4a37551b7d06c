import { MenuItem } from "@quorvex/ui/Menu";
import { Link, Mail, MessageCircle, Unlink } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

export type ShareAction = "email" | "whatsapp" | "copyLink" | "revokeLinks";

type Props = {
  onChoose: (action: ShareAction) => unknown;
  isCopying?: boolean;
  /** Says what is mailed, where the menu's own name could mean something else. */
  emailLabel?: string;
};

/** The ways to share anything, for use inside a `Menu`. */
export function ShareMenuItems({ onChoose, isCopying, emailLabel }: Props) {
  const t = useT(texts);
  return (
    <>
      <MenuItem icon={Mail} onClick={() => onChoose("email")}>
        {emailLabel ?? t("documentsModule.sendEmail.title")}
      </MenuItem>
      <MenuItem icon={MessageCircle} onClick={() => onChoose("whatsapp")}>
        {t("documentsModule.sendWhatsapp.title")}
      </MenuItem>
      <MenuItem icon={Link} disabled={isCopying} onClick={() => onChoose("copyLink")}>
        {t("sharing.copyLink")}
      </MenuItem>
      <MenuItem icon={Unlink} danger onClick={() => onChoose("revokeLinks")}>
        {t("linkProtection.revokeConfirm")}
      </MenuItem>
    </>
  );
}
