export function ReviewSubmission({ run }: { run: ReviewRun }) {
  const t = useT(texts);
  const { paymentDate, fpsStatus } = run;
  const periods = periodLines(run, t.language);
  const late = lateReportingText(run, ukToday(), t);
  return (
    <Card title={t("createPayrollPage.submission.title")}>
      <DescriptionList
        columns={4}
        items={[
          {
            label: t("createPayrollModal.paymentDate"),
            value: paymentDate ? `${formatLongDate(paymentDate, t.language)} · ${formatTaxYear(taxYearOf(paymentDate).startYear)}` : NO_VALUE,
          },
          {
            label: t("createPayrollPage.submission.period"),
            value: periods.length > 0 ? periods.map((line) => <div key={line}>{line}</div>) : NO_VALUE,
          },
          { label: t("finalChoice.title"), value: finalChoiceLabel(run.finalChoice, t.language) },
          {
            label: t("createPayrollPage.submission.late"),
            value: <span title={late} className="line-clamp-3">{late}</span>,
          },
          ...(fpsStatus ? [{ label: t("createPayrollPage.submission.fps"), value: <SubmissionStatusBadge status={fpsStatus} /> }] : []),
        ]}
      />
    </Card>
  );
}
