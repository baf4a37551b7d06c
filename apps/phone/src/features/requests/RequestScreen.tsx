/*
 * Shows one request with its thread and lets the user reply, reopen or withdraw. The route's id
 * keys a view that loads the request through the query cache and refreshes it on each focus. One
 * `actions` object is shared by the card, the thread and the footer, so they see the same busy
 * state and errors. The scroll hook is tied to sending through `pin`, which is handed to the
 * actions and makes the list follow the new message once it arrives.
 */
import { canTransition } from "@quorvex/rules/phone/mobilePolicy";
import { useFocusEffect } from "expo-router";
import { useCallback, useEffect, useRef, useState } from "react";
import { Keyboard, type ScrollView } from "react-native";
import { getRequest } from "../../api/requests";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { Header } from "../../components/Header";
import { LinkGate } from "../../components/LinkGate";
import { ListSurface } from "../../components/ListSurface";
import { Loaded } from "../../components/Loaded";
import { Screen } from "../../components/Screen";
import { TextLink } from "../../components/TextLink";
import { useActiveLink } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { goBack, useParam } from "../../lib/navigation";
import { refresh } from "../../lib/queryCache";
import { LinkedRow, RequestCard, ResultCard } from "./RequestCards";
import { RequestFooter } from "./RequestFooter";
import { requestKey } from "./requestData";
import { RequestThread } from "./RequestThread";
import { type RequestActions, useRequestActions } from "./useRequestActions";

/**
 * Asks before withdrawing. The answer is only noted when a button is pressed, and the withdrawal
 * starts from `onClosed`, once the sheet has gone, so its effects do not meet a sheet that is
 * still open.
 */
function WithdrawLink({ actions }: { actions: RequestActions }) {
  const t = useT();
  const [isAsking, setIsAsking] = useState(false);
  // A ref, because the answer only has to be read later in `onClosed` and should not cause a
  // render.
  const isConfirmed = useRef(false);
  function answer(confirmed: boolean): void {
    // Written on both answers, so a cancel overwrites an earlier confirmation and `onClosed` does
    // nothing.
    isConfirmed.current = confirmed;
    setIsAsking(false);
  }
  return (
    <>
      <TextLink
        label={t("requests.withdraw")}
        disabled={actions.isBusy}
        onPress={() => setIsAsking(true)}
      />
      <ConfirmSheet
        destructive
        visible={isAsking}
        title={t("requests.withdrawTitle")}
        body={t("requests.withdrawText")}
        confirmLabel={t("requests.withdraw")}
        cancelLabel={t("requests.keep")}
        onConfirm={() => answer(true)}
        onClose={() => answer(false)}
        onClosed={() => isConfirmed.current && actions.withdraw()}
      />
    </>
  );
}

/** Scrolls to the end when the keyboard opens, and once the thread has grown past `length` after `pin`. */
function useThreadEnd(length: number) {
  const scrollRef = useRef<ScrollView>(null);
  // Infinity means that nothing is pinned. No length exceeds it, so ordinary size changes leave
  // the scroll position alone.
  const pinnedAtLength = useRef(Number.POSITIVE_INFINITY);
  useEffect(() => {
    const subscription = Keyboard.addListener("keyboardDidShow", () =>
      scrollRef.current?.scrollToEnd(),
    );
    // Without the removal, a listener would stay behind for each screen that was opened.
    return () => subscription.remove();
  }, []);
  return {
    scrollRef,
    // Remembers the length at the time of the call. With 4 entries it stores 4, size changes at
    // length 4 are ignored, and the fifth entry triggers the scroll.
    pin: (): void => {
      pinnedAtLength.current = length;
    },
    // Runs after layout, when the new entry has its height. Scrolling as soon as the data changed
    // would stop at the old end.
    onContentSizeChange: (): void => {
      if (length <= pinnedAtLength.current) return;
      // Disarms the pin, so one send scrolls once and later replies do not pull the reader down.
      pinnedAtLength.current = Number.POSITIVE_INFINITY;
      scrollRef.current?.scrollToEnd({ animated: false });
    },
  };
}

function RequestView({ id }: { id: string }) {
  const t = useT();
  const active = useActiveLink();
  const { linkId, canRequests } = active;
  // The same key serves the query and the refresh on focus. It has to stay stable between renders,
  // as the focus effect runs again when it changes.
  const key = requestKey(linkId, id);
  const query = useLinkQuery(linkId, key, (link) => getRequest(link, id));
  // A notification can be lost, and the team may have answered while another screen was in front.
  useFocusEffect(useCallback(() => refresh(key), [key]));
  // After an error the reference in the header and the footer both go, even if older data is still
  // held, so nobody replies to a request that failed to load.
  const request = query.error ? undefined : query.data;
  // Reads `query.data` and not `request`, so a failed refresh that still holds data does not make
  // the length fall to 0.
  const { scrollRef, pin, onContentSizeChange } = useThreadEnd(query.data?.thread.length ?? 0);
  // The hook must run on every render, also before a link is known, hence the empty string.
  const actions = useRequestActions(linkId ?? "", id, query.data?.thread, pin);
  return (
    <Screen background="bg" statusBar="light" keyboard>
      <ListSurface
        header={
          <Header flat title={request?.ref ?? t("requests.helpTitle")} onBack={() => goBack()} />
        }
        query={query}
        scrollRef={scrollRef}
        scrollProps={{ onContentSizeChange }}
      >
        <LinkGate state={active}>
          <Loaded query={query}>
            {(loaded) => (
              <>
                <RequestCard
                  request={loaded}
                  onOpen={actions.openAttachment}
                  action={
                    canRequests &&
                    canTransition(loaded.status, "withdrawn") && <WithdrawLink actions={actions} />
                  }
                />
                <LinkedRow request={loaded} />
                <ResultCard request={loaded} />
                <RequestThread request={loaded} onOpen={actions.openAttachment} />
              </>
            )}
          </Loaded>
        </LinkGate>
      </ListSurface>
      {request && <RequestFooter request={request} actions={actions} />}
    </Screen>
  );
}

export function RequestScreen() {
  // The key remounts the view when the id changes, so the pin and the question about withdrawing
  // cannot pass from one request to another.
  const id = useParam("id");
  return <RequestView key={id} id={id} />;
}
