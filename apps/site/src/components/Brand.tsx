export function Brand({ name = "Quorvex", logoAlt = "" }: { name?: string; logoAlt?: string }) {
  return (
    <span className="inline-flex items-center gap-2.5 text-lg font-bold tracking-tight text-ink">
      <img src="/logo.svg" width={32} height={32} alt={logoAlt} />
      {name}
    </span>
  );
}
