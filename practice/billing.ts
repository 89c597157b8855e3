/*
 * Answers two billing routes of the GitHub API with invented figures that follow the day of the
 * month.
 */
import { type Form, json, type MakeService, Refusal } from './service';

const form: Form = {
  answer: (data) => json(200, data),
  refuse: (status, message) => json(status, { message, status: String(status) }),
};

const MONTHLY_ACTIONS_DOLLARS = 290;

/** What GitHub charges an organisation, to those of its members who may know. */
export const billing: MakeService = (world) => {
  // Takes a function, so the costs are worked out from the clock at each request. A token with a
  // hyphen or a dot fails the pattern.
  const withToken = (answer: () => unknown) => (request: { headers: { authorization?: string } }) => {
    if (!/^Bearer \w+$/.test(request.headers.authorization ?? '')) throw new Refusal(401, 'Bad credentials');
    return answer();
  };
  const billingOf = (part: string) => `GET /organizations/:org/settings/billing/${part}`;
  return {
    host: 'api.github.com',
    form,
    routes: {
      [billingOf('usage')]: withToken(() => {
        // On the 10th this is 290 * 10 / 31, about 93.55, split into 65.48 and 28.06 for the two
        // repositories.
        const soFar = (MONTHLY_ACTIONS_DOLLARS * world.now().getUTCDate()) / 31;
        return {
          usageItems: [
            { product: 'actions', netAmount: soFar * 0.7, quantity: 18_200, repositoryName: 'pelorin' },
            { product: 'actions', netAmount: soFar * 0.3, quantity: 7600, repositoryName: 'fendral' },
            { product: 'git_lfs', netAmount: 5, quantity: 1 },
          ],
        };
      }),
      [billingOf('budgets')]: withToken(() => ({
        budgets: [{ budget_product_sku: 'actions', budget_scope: 'organization', budget_amount: 400 }],
      })),
    },
  };
};
