import { isOpenStatus } from "@quorvex/rules/phone/mobilePolicy";
import { toast } from "@quorvex/ui/toast.ts";
import { useEffect, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { toFailure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { requestsAPI } from "../../shared/api/services/phone.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { REQUESTS_CHANGED_EVENT } from "../../shared/realtime/counters.ts";
import { useUser } from "../../shared/session/useSession.ts";
import type { ApplyContext } from "./applyContext.ts";
import { texts } from "./texts.ts";

interface Outcome {
  reqId: string;
  employeeId?: string;
}

interface Unmarked extends Outcome {
  isClosed: boolean;
}

const readRequest = async (id: string) => (await requestsAPI.get(id)).data.request;

/** The request that the page was opened to apply, until its dialog closes. */
export function useApplyContext() {
  const t = useT(texts);
  const userId = useUser()?._id;
  const navigate = useNavigate();
  const location = useLocation();
  const arrived = (location.state as { apply?: ApplyContext } | null)?.apply;
  const [context, setContext] = useState(arrived);
  const [notSaved, setNotSaved] = useState("");
  const [unmarked, setUnmarked] = useState<Unmarked>();

  // Navigation state survives a reload and Back, and would then create the starter a second time.
  useEffect(() => {
    if (arrived) void navigate(location.pathname, { replace: true });
  }, [arrived, navigate, location.pathname]);

  /** Two people can have the same request open, and the client can withdraw it. */
  async function maySave(): Promise<boolean> {
    if (!context) return true;
    setNotSaved("");
    try {
      const { status } = await readRequest(context.reqId);
      if (isOpenStatus(status)) return true;
      setNotSaved(t(`employees.apply.${status === "withdrawn" ? "withdrawn" : "closed"}`));
    } catch (error) {
      setNotSaved(`${t("employees.apply.notRead")} ${serverErrorText(error, t)}`);
    }
    return false;
  }

  const mark = useAction(async (outcome: Outcome) => {
    try {
      await requestsAPI.applyResult(outcome.reqId, { employeeId: outcome.employeeId });
    } catch (error) {
      const isRefused = toFailure(error).code === "REQUEST_BAD_TRANSITION";
      const request = isRefused ? await readRequest(outcome.reqId).catch(() => null) : null;
      // The first try may have arrived, and only its answer got lost.
      const isMarked =
        unmarked && request?.resolution?.type === "applied" && request.resolution.by === userId;
      if (!isMarked) {
        // A client who writes at this moment refuses the mark, too, but the request stays open.
        const isClosed = request !== null && !isOpenStatus(request.status);
        setUnmarked({ ...outcome, isClosed });
        if (isClosed) return;
        throw error;
      }
    }
    setUnmarked(undefined);
    window.dispatchEvent(new Event(REQUESTS_CHANGED_EVENT));
    toast.success(t("employees.apply.applied"));
  });

  return {
    context,
    drop: () => setContext(undefined),
    /** False if the request is no longer open. Ask right before the save. */
    maySave,
    /** Why `maySave` has said no, for the form to show. */
    notSaved,
    /** The dialog closes itself afterwards, which drops the context. */
    markApplied: (employeeId?: string) => {
      if (context) mark.run({ reqId: context.reqId, employeeId });
    },
    /** Set while the change is saved but the request couldn't be marked. */
    markAgain: unmarked && !unmarked.isClosed ? () => mark.attempt(unmarked) : undefined,
    /** True if the change is saved, and somebody else has closed the request at that moment. */
    isClosedMeanwhile: unmarked?.isClosed === true,
  };
}
