"use client";

import { ChevronDown, Download } from "lucide-react";
import { useEffect, useRef, useState } from "react";

interface DownloadMenuProps {
  label: string;
  /**
   * `extension` has no leading dot and serves as the React key, so no two entries may share one.
   */
  entries: { label: string; extension: string; href: string }[];
  baseFilename: string;
  opensUpwards: boolean;
  buttonClass: string;
}

/**
 * Shows a button that opens a list of download links. The list is in the page only while `isOpen`
 * is true. A click on the button toggles it, while choosing an entry, pressing outside or pressing
 * Escape closes it.
 */
export function DownloadMenu({
  label,
  entries,
  baseFilename,
  opensUpwards,
  buttonClass,
}: DownloadMenuProps) {
  const [isOpen, setOpen] = useState(false);
  const container = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);

  useEffect(() => {
    // A closed menu needs no document listeners.
    if (!isOpen) return undefined;
    // One signal removes both listeners when the menu closes or the component unmounts.
    const listening = new AbortController();
    // The container includes the button. If a press on the button counted as outside, it would
    // close the menu and the click that follows would open it again.
    const closeIfOutside = ({ target }: Event): void => {
      if (!container.current?.contains(target as Node)) setOpen(false);
    };
    // Focus returns to the button, because the link that may hold it is about to be removed.
    const closeOnEscape = ({ key }: KeyboardEvent): void => {
      if (key !== "Escape") return;
      setOpen(false);
      button.current?.focus();
    };
    document.addEventListener("pointerdown", closeIfOutside, { signal: listening.signal });
    document.addEventListener("keydown", closeOnEscape, { signal: listening.signal });
    return () => listening.abort();
  }, [isOpen]);

  const side = opensUpwards ? "bottom-full left-0 mb-2" : "top-full right-0 mt-2";
  return (
    <div ref={container} className="relative">
      <button
        ref={button}
        type="button"
        aria-expanded={isOpen}
        className={buttonClass}
        onClick={() => setOpen(!isOpen)}
      >
        <Download />
        {label}
        <ChevronDown className={`transition-transform ${isOpen ? "rotate-180" : ""}`} />
      </button>
      {isOpen && (
        <ul className={`absolute w-52 rounded-lg border bg-raised p-1 shadow-popup ${side}`}>
          {entries.map((entry) => (
            <li key={entry.extension}>
              <a
                href={entry.href}
                download={`${baseFilename}.${entry.extension}`}
                className="flex h-10 items-center justify-between rounded-md px-3 font-medium hover:bg-hover"
                onClick={(event) => {
                  // Navigate instead: once the grant has run out, `download` would save the unlock page.
                  event.preventDefault();
                  // When the answer is saved as a file the page stays where it is, so the menu has
                  // to close and give focus back by itself.
                  setOpen(false);
                  button.current?.focus();
                  location.assign(entry.href);
                }}
              >
                {entry.label}
                <span className="font-mono text-xs text-muted">.{entry.extension}</span>
              </a>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
