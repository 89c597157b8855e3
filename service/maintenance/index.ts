/*
 * Registers the handlers for maintenance requests and for copies together.
 */
import { registerDataCopyHandlers } from './copyHandlers';
import { registerRequestHandlers } from './requestHandlers';

export function registerDataMaintenanceHandlers(): void {
  registerRequestHandlers();
  registerDataCopyHandlers();
}
