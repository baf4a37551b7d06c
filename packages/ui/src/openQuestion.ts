import { createContext, type RefObject } from "react";

/**
 * Answers the open `useConfirm` question with no; null while there is none. The question isn't nested
 * in the dialog beneath, which would otherwise take an Escape that comes before the question has the focus.
 */
export const OpenQuestionContext = createContext<RefObject<(() => void) | null> | null>(null);
