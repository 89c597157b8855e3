import { registerCopyHandlers } from './copyHandlers';
import { registerRequestHandlers } from './requestHandlers';

export function registerDataMaintenanceHandlers(): void {
  registerRequestHandlers();
  registerCopyHandlers();
}
