export function StepReview({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const { worked, paymentDate, finalChoice, totals } = run;
  const healthEdit = useHealthEdit({ companyId: run.companyId, onDone: () => void run.refresh() });
  const employees = useMemo(() => worked.flatMap(({ facts }) => facts ?? []), [worked]);
  const payrollDetails = useMemo(
    () => worked.map(({ row: { id, name, lateReason }, facts, summary, refusal }) => ({
      id, name, lateReason, summary, payFreq: normaliseFreq(facts?.payrollType), refusal: refusal?.text,
    })),
    [worked],
  );

  function edit(id: string | undefined) {
    run.setActiveId(id ?? null);
    run.setStep("details");
  }

  return (
    <>
      {totals.refused > 0 && (
        <Banner
          tone="danger"
          title={t("refusals.title", { count: totals.refused })}
          actions={<Button size="sm" onClick={() => edit(worked.find(({ refusal }) => refusal)?.row.id)}>{t("refusals.showFirst")}</Button>}
        >
          {t("refusals.text")}
        </Banner>
      )}
      <RunReview
        run={{ payrollDetails, paymentDate, finalChoice }}
        actionsOf={({ id }) => <Button size="sm" icon={Pencil} onClick={() => edit(id)}>{t("details.editPayment")}</Button>}
      >
        <PayrollHealthPreflight employees={employees} onEdit={healthEdit.openEdit} />
      </RunReview>
      {healthEdit.node}
    </>
  );
}
