import { z } from '../lib/schema';
import { IDENTIFIER_ONLY } from './ticketLink';

export const notificationPayloadSchema = z.object({
  title: z.string(),
  body: z.string(),
  /** Pushed back on a click when no identifier is given. */
  issueId: z.string(),
  /** A click opens this ticket, in its own project. */
  identifier: z.string().regex(IDENTIFIER_ONLY).optional(),
});
export type NotificationPayload = z.infer<typeof notificationPayloadSchema>;
