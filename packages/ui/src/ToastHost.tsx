import { Bell, CircleAlert, CircleCheck, TriangleAlert } from "lucide-react";
import {
  cssTransition,
  type IconProps,
  ToastContainer,
  type ToastContainerProps,
} from "react-toastify/unstyled";
import { NOTICE_HOST, TOAST_HOST } from "./toast.ts";
import { useWords } from "./words.ts";

function icon({ type }: IconProps) {
  if (type === "success") return <CircleCheck className="text-success" />;
  if (type === "error") return <CircleAlert className="text-danger" />;
  if (type === "warning") return <TriangleAlert className="text-warning" />;
  return <Bell className="text-accent-ink" />;
}

const shared = {
  position: "bottom-right",
  transition: cssTransition({ enter: "animate-rise-in", exit: "animate-fade-out" }),
  newestOnTop: true,
  closeOnClick: true,
  closeButton: false,
  pauseOnFocusLoss: false,
  pauseOnHover: true,
  limit: 4,
  icon,
} satisfies ToastContainerProps;

/** High enough to leave the buttons at the bottom of a page free. */
const PLACE = "right-6 bottom-24";
/** Over the middle of a dialog's title row: its buttons are in the corner and at the bottom. */
const PLACE_OVER_DIALOG =
  "in-[body:has([data-dialog])]:top-[calc(var(--title-bar,0px)+--spacing(1))] in-[body:has([data-dialog])]:right-1/2 in-[body:has([data-dialog])]:bottom-auto in-[body:has([data-dialog])]:translate-x-1/2";

/** Mount once. Shows `toast` and `notice` of toast.ts. */
export function ToastHost() {
  const words = useWords();
  return (
    <div className={`toast-column fixed z-100000 print:hidden ${PLACE} ${PLACE_OVER_DIALOG}`}>
      <ToastContainer
        {...shared}
        containerId={NOTICE_HOST}
        aria-label={words.alerts}
        hideProgressBar
      />
      <ToastContainer {...shared} containerId={TOAST_HOST} aria-label={words.messages} />
    </div>
  );
}
