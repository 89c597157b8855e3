import { boardIssueSchema } from '../board/board';
import { resultOf, trimmedText, z } from '../lib/schema';

/** Marks the tickets that were made from meetings. */
export const MEETING_LABEL = '会議起票';
export const MEETING_PAGE_SIZE = 50;

const id = z.string().min(1).max(100);

/** An absent field does not filter. */
export const meetingIssueFiltersSchema = z
  .object({
    /** A keyword, or a ticket's number. */
    query: z.string().trim().max(200).optional(),
    status: z.enum(['active', 'completed', 'canceled']).optional(),
    /** One state, whatever `status` says. */
    stateId: id.optional(),
    /** Null: nobody. */
    assigneeId: id.nullable().optional(),
    /** Days in Japan, both included. */
    createdFrom: z.iso.date().optional(),
    createdTo: z.iso.date().optional(),
  })
  .refine(({ createdFrom, createdTo }) => !createdFrom || !createdTo || createdFrom <= createdTo, {
    error: '起票日の終了日は開始日以降にしてください',
  });
export type MeetingIssueFilters = z.infer<typeof meetingIssueFiltersSchema>;

export const meetingIssuesInputSchema = z.object({
  /** Null: every project. */
  teamName: trimmedText(1, 50).nullable(),
  /** Where the page before ended. */
  after: z.string().min(1).max(2048).optional(),
  filters: meetingIssueFiltersSchema.optional(),
});
export type MeetingIssuesInput = z.infer<typeof meetingIssuesInputSchema>;

export const meetingIssueSchema = boardIssueSchema.extend({
  /** The project's key. */
  teamName: z.string().min(1).optional(),
  createdAt: z.string(),
  stateName: z.string(),
  stateType: z.string(),
});
export type MeetingIssue = z.infer<typeof meetingIssueSchema>;

export const meetingIssuesPageSchema = z.object({
  issues: z.array(meetingIssueSchema).max(MEETING_PAGE_SIZE),
  pageInfo: z.object({ hasNextPage: z.boolean(), endCursor: z.string().nullable() }),
});
export type MeetingIssuesPage = z.infer<typeof meetingIssuesPageSchema>;

export const meetingIssuesResultSchema = resultOf(meetingIssuesPageSchema.shape);
