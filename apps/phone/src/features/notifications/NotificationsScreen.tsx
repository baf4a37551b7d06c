/*
 * Lists the account's notifications, marks them as read and opens the one that is pressed. Rows
 * combine the notification with a company name looked up in the links of the me query, as the list
 * can span several companies. Pressing a row marks it first and then hands it to openNotification;
 * the header action marks all of them. Either way the cached list is invalidated afterwards, so
 * the dots follow what the server says and are not changed locally.
 */
import type { NotificationItem } from "@quorvex/contracts/api/mobile/notifications";
import { View } from "react-native";
import { markRead } from "../../api/notifications";
import { AppText } from "../../components/AppText";
import { EmptyState } from "../../components/EmptyState";
import { ErrorState } from "../../components/ErrorState";
import { Header } from "../../components/Header";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Screen } from "../../components/Screen";
import { Spinner } from "../../components/Spinner";
import { Touchable } from "../../components/Touchable";
import { useMe } from "../../hooks/useActiveLink";
import { useBusy } from "../../hooks/useBusy";
import { useNotifications } from "../../hooks/useNotifications";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { formatDate } from "../../lib/format";
import { goBack } from "../../lib/navigation";
import { notificationTitle } from "../../lib/notificationTitle";
import { invalidate } from "../../lib/queryCache";
import { useTheme } from "../../theme/ThemeProvider";
import { listLook } from "./notificationLook";
import { openNotification } from "./openNotification";

/** A failure is silent: the row keeps its dot. */
async function markAsRead(which: Parameters<typeof markRead>[0]): Promise<void> {
  // allSettled never rejects, so the callers go on after a failed request and the list is still
  // invalidated.
  await Promise.allSettled([markRead(which)]);
  invalidate("notifications");
}

async function open(item: NotificationItem): Promise<void> {
  // An item that was read before costs no request. For an unread one the navigation waits until
  // the request has settled, whether it succeeded or not.
  if (!item.readAt) await markAsRead({ ids: [item.id] });
  await openNotification(item);
}

function NotificationRow({
  item,
  company,
  onPress,
}: {
  item: NotificationItem;
  company?: string;
  onPress: () => void;
}) {
  const { colors, space, radius } = useTheme();
  const t = useT();
  const { icon, tone } = listLook(item.type);
  const dot = {
    width: space.scale[8],
    height: space.scale[8],
    borderRadius: radius.pill,
    backgroundColor: colors.err,
  };
  // The company is missing until the links have loaded, or if none matches. Filtering the parts
  // then leaves the date alone, without a dangling separator.
  return (
    <ListItem
      leadingIcon={icon}
      tone={tone}
      title={notificationTitle(item, t)}
      subtitle={[formatDate(item.createdAt), company].filter(Boolean).join(" · ")}
      right={!item.readAt && <View role="img" aria-label={t("profile.unread")} style={dot} />}
      onPress={onPress}
    />
  );
}

export function NotificationsScreen() {
  const { space } = useTheme();
  const t = useT();
  const query = useNotifications();
  const { data, error, refetch } = query;
  const links = useMe().data?.links ?? [];
  // The rows and the read-all action go through the same runner.
  const [, run] = useBusy();
  // An error hides items that were loaded earlier, so the error message doesn't stand above an old
  // list, and it takes the read-all action away too. This list is also empty while loading, which
  // is why the empty state below checks data itself.
  const items = error ? [] : (data?.items ?? []);
  const readAll = items.length > 0 && (
    <Touchable
      onPress={() => run(() => markAsRead({ all: true }))}
      style={{ padding: space.scale[12] }}
    >
      <AppText variant="link" color="onAccent">
        {t("payslips.readAll")}
      </AppText>
    </Touchable>
  );
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        query={query}
        header={
          <Header
            flat
            tall
            title={t("payslips.notificationsTitle")}
            onBack={goBack}
            rightAction={readAll}
          />
        }
      >
        {Boolean(error) && (
          <ErrorState message={errorText(error, t)} onRetry={() => void refetch()} />
        )}
        {!error && !data && <Spinner />}
        {!error && data?.items.length === 0 && (
          <EmptyState
            icon="bell"
            title={t("payslips.noNotifsTitle")}
            text={t("payslips.noNotifsBody")}
          />
        )}
        {items.map((item) => (
          <NotificationRow
            key={item.id}
            item={item}
            company={links.find(({ linkId }) => linkId === item.linkId)?.company.name}
            onPress={() => run(() => open(item))}
          />
        ))}
      </ListSurface>
    </Screen>
  );
}
