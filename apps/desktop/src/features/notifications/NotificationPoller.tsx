import { useNavigate } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { useInboxPoller } from "../../shared/notices/useInboxPoller.ts";
import { itemText } from "./itemText.ts";
import { texts } from "./texts.ts";

export function NotificationPoller() {
  const t = useT(texts);
  const navigate = useNavigate();
  useInboxPoller({
    navigate,
    describe(item) {
      const { title, body, company } = itemText(item, t);
      return { title, body: [company, body].filter(Boolean).join(" · ") };
    },
  });
  return null;
}
