import { UNCERTAIN_START } from '#shared/incidents/lane';
import { Failure } from '#shared/lib/failure';

/** A start that was sent and whose outcome nobody knows. */
export class UncertainStart extends Failure {
  override name = 'UncertainStart';
  constructor() {
    super(UNCERTAIN_START);
  }
}
