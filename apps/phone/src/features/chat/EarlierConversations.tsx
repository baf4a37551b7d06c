/*
 * Lists the active link's earlier conversations as rows marked read-only; pressing one pushes the
 * screen of that conversation. One hook supplies both the query, which drives loading and failure,
 * and the conversations the rows are built from.
 */
import { router } from "expo-router";
import { Badge } from "../../components/Badge";
import { EmptyState } from "../../components/EmptyState";
import { Header } from "../../components/Header";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Loaded } from "../../components/Loaded";
import { Screen } from "../../components/Screen";
import { useActiveLink } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { useEarlierConversations } from "./useThread";

export function EarlierConversations() {
  const t = useT();
  const { linkId, canChat, loading } = useActiveLink();
  // Null stands for no link to read from, so a link that may not chat isn't passed on.
  const { query, earlier } = useEarlierConversations(canChat ? linkId : null);
  // Serves two cases: the list was read and has no rows, or the link may not chat.
  const empty = (
    <EmptyState icon="chat" title={t("chat.noEarlier")} text={t("chat.noEarlierBody")} />
  );
  // The service gives a conversation no title, so its last day tells one from another.
  const rows = earlier.map(({ id, lastMessageAt }) => (
    <ListItem
      key={id}
      wrapSubtitle
      testID={`chat.earlier.${id}`}
      leadingIcon="chat"
      tone="muted"
      title={t("chat.title")}
      subtitle={
        lastMessageAt ? t("chat.lastMessageOn", { date: formatDate(lastMessageAt) }) : undefined
      }
      right={<Badge label={t("chat.readOnly")} />}
      onPress={() => router.push(`${PATHS.chat}/${id}`)}
    />
  ));
  // `canChat` alone can't be trusted until the link is known. Asking `loading` as well keeps the
  // empty state from showing before there is an answer.
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={<Header flat title={t("chat.earlier")} onBack={() => goBack()} />}
        query={query}
      >
        {canChat || loading ? (
          <Loaded query={query}>{() => (rows.length > 0 ? rows : empty)}</Loaded>
        ) : (
          empty
        )}
      </ListSurface>
    </Screen>
  );
}
