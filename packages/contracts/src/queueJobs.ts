/** The jobs that processes leave for each other. A job only names a record: what is done is decided from the record. */

/** Who caused a submission, for the audit log. */
export interface AuditContext {
  actorId?: string;
  /** The account that owns the record. */
  agentId?: string;
  companyId?: string;
  batchId?: string;
  /** How people call the submission. */
  batchName?: string;
  taxYear?: string;
  taxMonth?: string;
}

export interface FpsSubmitJob {
  /** The run's record id. */
  batchId: string;
  companyId: string;
  auditContext: AuditContext;
}
