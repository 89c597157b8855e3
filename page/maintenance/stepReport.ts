/** What somebody does to a request or a copy, and what people are told of it. */
export interface Step<Status> {
  /** How the record stands when the step is done. */
  status: Status;
  done: string;
  failed: string;
}

export interface StepReport {
  isFailed: boolean;
  text: string;
}

/** An answer alone does not mean that a step is done: the record tells how it stands. */
export const stepReport = <Status>(
  { status, done, failed }: Step<Status>,
  record: { status: Status; error: string | null },
): StepReport =>
  record.status === status ? { isFailed: false, text: done } : { isFailed: true, text: record.error ?? failed };
