/*
 * Turns a meeting's to-dos into tickets in two steps behind a single route. The preview step reads
 * a sample meeting, gives each to-do an id derived from the meeting and its title, and keeps the
 * full texts under a new token. The create step accepts that token from the same viewer only, and
 * makes tickets from the chosen to-dos and the kept texts. Tickets are remembered by to-do id for
 * as long as the service lives, so later previews leave them out and repeated requests get the
 * same ticket.
 */
import { createHash } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { japanDate } from '#shared/meetings/meetingDays';
import {
  type MeetingActionDraft,
  type MeetingActionSelection,
  type MeetingCreation,
  type MeetingImportInput,
  type MeetingPreview,
  meetingDestinationKeySchema,
  meetingImportInputSchema,
} from '#shared/meetings/meetingImport';
import { MEETING_LABEL } from '#shared/meetings/meetingIssues';
import { site } from '#shared/site';
import { newId } from './ids';
import { projectsOf, withBearer } from './login';
import { notesMeeting, type SampleMeeting, weeklyMeeting } from './sampleMeetings';
import { json, type MakeService, Refusal, readJson } from './service';
import { create, identifierOf } from './tickets';
import type { Person, Ticket } from './world';

/** The platform reads for a while. */
const READING_MS = 900;
const DAYS_KEPT = 30;

/**
 * Picks the member of the input union that belongs to one operation, so that each step sees its
 * own fields.
 */
type Asked<Operation> = Extract<MeetingImportInput, { operation: Operation }>;

/**
 * The line break between parts keeps ("ab", "c") apart from ("a", "bc"). The first 32 hex digits
 * of the hash are kept.
 */
const digest = (...parts: string[]) => createHash('sha256').update(parts.join('\n')).digest('hex').slice(0, 32);

/**
 * Reads meetings and makes tickets of their to-dos. A Meet address that begins with "xxx" was never written
 * down, and at one that begins with "zzz" nothing was agreed upon.
 */
export const meetings: MakeService = (world) => {
  /** By the preview's token. */
  const previews = new Map<string, { viewerId: string; texts: ReadonlyMap<string, string> }>();
  /** By the to-do's id: asked again, the platform names the ticket that there is. */
  const created = new Map<string, Ticket>();

  // Called anew in both steps, so a project must still be among the viewer's own when the tickets
  // are made, not just when the preview was shown. The order is that of the schema's options.
  const destinationsOf = (viewer: Person) =>
    meetingDestinationKeySchema.options.flatMap((key) => {
      // Destination keys are compared in lower case, as the world's project keys are written. An
      // option without such a project is dropped.
      const found = projectsOf(world, viewer).find(({ project }) => project.key === key.toLowerCase());
      return found ? [{ key, project: found.project }] : [];
    });

  function read({ hostname, pathname }: URL): SampleMeeting {
    if (pathname.startsWith('/xxx')) throw new Refusal(404, 'この会議の文字起こしが見つかりませんでした');
    if (pathname.startsWith('/zzz')) return { actions: [], skipped: 3 };
    return hostname.startsWith('docs') ? notesMeeting : weeklyMeeting;
  }

  async function preview({ meetingUrl, meetingDate }: Asked<'preview'>, viewer: Person): Promise<MeetingPreview> {
    const today = world.now();
    // Dates as YYYY-MM-DD sort as text. The lower bound is itself refused, which leaves exactly 30
    // days: on 2025-03-31 the first date allowed is 2025-03-02.
    if (meetingDate > japanDate(today) || meetingDate <= japanDate(today, -DAYS_KEPT)) {
      throw new Refusal(400, `会議日は今日までの${DAYS_KEPT}日間から選んでください`);
    }
    const destinations = destinationsOf(viewer);
    if (destinations.length === 0) throw new Refusal(403, '会議から起票できるプロジェクトがありません');
    // Refusals for the date or for lacking projects come at once, whereas the one for an unwritten
    // meeting comes after this wait.
    await sleep(READING_MS);

    const url = new URL(meetingUrl);
    const { actions, skipped } = read(url);
    const isDocument = url.hostname.startsWith('docs');
    // The query is left out, so the same address with other parameters is the same meeting.
    // Another date makes it a different one, with new ids for all its to-dos.
    const source = digest(url.hostname, url.pathname, meetingDate);
    const documentName = `documents/${/\/d\/([\w-]+)/.exec(url.pathname)?.[1]}`;
    const start = new Date(`${meetingDate}T10:00:00+09:00`);
    // Within a meeting the title alone tells to-dos apart, so the titles of a sample must differ.
    const idOf = ({ title }: { title: string }) => `meet-preview-${digest(source, title)}`;
    const drafts = actions.map(
      ({ due, ...action }): MeetingActionDraft => ({
        ...action,
        id: idOf(action),
        description: action.description.replace(/\s+/g, ' '),
        transcriptName: isDocument ? documentName : `conferenceRecords/${source}/transcripts/1`,
        dueDate: due === null ? null : japanDate(start, due),
      }),
    );
    // To-dos with a ticket move to the skipped count: with 3 skipped by the reading and 2 of 5
    // drafts already made, 3 are offered and 3 + 5 - 3 = 5 are reported as skipped.
    const left = drafts.filter(({ id }) => !created.has(id));
    const previewToken = newId();
    // Keeps the descriptions with their line breaks, which the drafts have lost. The to-dos left
    // out above are in here too.
    previews.set(previewToken, {
      viewerId: viewer.id,
      texts: new Map(actions.map((action) => [idOf(action), action.description])),
    });
    return {
      success: true,
      phase: 'preview',
      previewToken,
      sourceKind: isDocument ? 'document' : 'meet',
      meetingUrl: `${url.origin}${url.pathname}`,
      meetingDate,
      meetingSpaceName: isDocument ? documentName : `spaces/${source}`,
      conferenceStartTime: isDocument ? null : start.toISOString(),
      conferenceEndTime: isDocument ? null : new Date(start.getTime() + 50 * 60_000).toISOString(),
      transcriptCount: 1,
      availableDestinations: destinations.map(({ key, project }) => ({ key, name: project.name })),
      actions: left,
      // What has its ticket already is not offered again.
      skippedActionCount: skipped + drafts.length - left.length,
    };
  }

  // The description comes from the preview, but title, evidence and destination come from the
  // selection, so the viewer's edits to those reach the ticket.
  function ticketOf(action: MeetingActionSelection, text: string, viewer: Person): Ticket {
    // Looked up before the destination, so asking again with another destination neither moves the
    // ticket nor makes a second one.
    const known = created.get(action.id);
    if (known) return known;
    const project = destinationsOf(viewer).find(({ key }) => key === action.destinationKey)?.project;
    if (!project) throw new Refusal(403, '登録先のプロジェクトに起票する権限がありません');
    const label = project.labels.find(({ name }) => name === MEETING_LABEL);
    const ticket = create(world, project, viewer, {
      title: action.title,
      description: `${text}\n\n### 会議での発言\n${action.evidence}`,
      stateId: project.states.find(({ name }) => name === '課題発生')?.id ?? '',
      priority: 0,
      labelIds: label ? [label.id] : [],
      assigneeId: null,
      parentId: null,
      aiDelegated: false,
      reporterName: viewer.displayName,
    });
    created.set(action.id, ticket);
    return ticket;
  }

  function createTickets({ previewToken, actions }: Asked<'create'>, viewer: Person): MeetingCreation {
    const shown = previews.get(previewToken);
    // An unknown token, another viewer's token and a to-do that the preview did not contain are
    // all answered alike. Every id is checked before the first ticket is made.
    if (shown?.viewerId !== viewer.id || actions.some(({ id }) => !shown.texts.has(id))) {
      throw new Refusal(409, 'プレビューの有効期限が切れました。もう一度プレビューしてください');
    }
    // Tickets are made one by one, and a refusal midway does not undo the earlier ones. If the
    // third of three is refused, two exist, and a repeated request finds them in `created`.
    const issues = actions.map((action) => {
      const ticket = ticketOf(action, shown.texts.get(action.id) ?? '', viewer);
      const identifier = identifierOf(world, ticket);
      return { id: ticket.id, identifier, url: `${PLATFORM_ORIGIN}/t/${identifier}` };
    });
    return { success: true, phase: 'create', issues };
  }

  return {
    host: site.PLATFORM_HOST,
    form: {
      // Answers go out without an envelope, because both results carry their own `success: true`
      // to match the `success: false` of a refusal.
      answer: (data) => json(200, data),
      refuse: (status, error) => json(status, { success: false, error }),
    },
    routes: withBearer(world, {
      'POST /api/meeting-import': (request, viewer) => {
        const input = readJson(request, meetingImportInputSchema);
        return input.operation === 'preview' ? preview(input, viewer) : createTickets(input, viewer);
      },
    }),
  };
};
