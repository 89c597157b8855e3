/*
 * Fixes the link protocol, the identifier pattern and the shape of a resolved ticket.
 */
import { boardIssueSchema } from '../board/board';
import { resultOf, z } from '../lib/schema';

export const TICKET_LINK_PROTOCOL = 'tavincorvel';
/**
 * Unanchored, so that it can be built into longer patterns; "AB-12" fits, "ab-12" does not.
 */
export const IDENTIFIER_PATTERN = '[A-Z][A-Z0-9]{0,9}-\\d{1,9}';
export const IDENTIFIER_ONLY = new RegExp(`^${IDENTIFIER_PATTERN}$`);

export const ticketLinkResolveResultSchema = resultOf({
  projectKey: z.string().min(1),
  issue: boardIssueSchema,
});
