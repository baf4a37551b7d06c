import { Avatar } from "@quorvex/ui/Avatar";

const MOST_AVATARS = 4;

export function AvatarStack({ names }: { names: readonly string[] }) {
  const others = names.length - MOST_AVATARS;
  return (
    <span title={names.join(", ")} className="flex items-center">
      {[...new Set(names.slice(0, MOST_AVATARS))].map((name) => (
        <span key={name} className="flex rounded-md bg-surface ring-2 ring-surface not-first:-ml-1">
          <Avatar name={name} size="sm" square />
        </span>
      ))}
      {others > 0 && <span className="ml-1.5 text-xs text-muted tabular-nums">+{others}</span>}
    </span>
  );
}
