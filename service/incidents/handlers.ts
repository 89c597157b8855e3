/*
 * Connects the incident channels to the functions that do the work, checking the input of each
 * before it is passed on. Failures become replies with a text for the user. Starting an incident
 * builds its reply by hand, because it has to tell a plain failure from a start whose outcome is
 * unknown.
 */
import { answer, handle, push } from '#bridge/service';
import { incidentInvestigateInputSchema } from '#shared/incidents/investigation';
import {
  incidentPrepareInputSchema,
  incidentStartInputSchema,
  incidentTicketInputSchema,
} from '#shared/incidents/lane';
import { failureText, parseInput } from '#shared/lib/failure';
import { investigateIncident } from './investigation';
import { prepareIncidentResponse, startIncidentResponse } from './lane';
import { createIncidentTicket } from './tickets';
import { UncertainStart } from './uncertainStart';

const NOT_STARTED = '障害対応を開始できませんでした';

export function registerIncidentHandlers(): void {
  // Progress goes only to the caller who asked, while the final result is the answer itself.
  answer('incident:investigate', '障害の調査に失敗しました', (input, caller) =>
    investigateIncident(incidentInvestigateInputSchema.parse(input), (progress) =>
      push(caller, 'incident:progress', progress),
    ),
  );
  answer('incident:prepare', NOT_STARTED, (input) =>
    prepareIncidentResponse(
      parseInput(incidentPrepareInputSchema, input, '障害対応のプロジェクト指定が不正です').teamName,
    ),
  );
  handle('incident:start', async (input) => {
    try {
      await startIncidentResponse(parseInput(incidentStartInputSchema, input, '障害対応の指定が不正です'));
      return { ok: true };
    } catch (error) {
      // The uncertain flag tells the caller that the work may be running already, so that a second
      // try could start it twice.
      return { ok: false, error: failureText(error, NOT_STARTED), uncertain: error instanceof UncertainStart };
    }
  });
  answer('incident:createTicket', '障害対応チケットを作成できませんでした', (input) =>
    createIncidentTicket(incidentTicketInputSchema.parse(input)),
  );
}
