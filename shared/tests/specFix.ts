import { simpleResultSchema, z } from '../lib/schema';
import { testProjectSchema } from './records';

const text = z.string().min(1);
const caseSchema = z.object({ caseId: text, caseName: text });

/** A case that failed although the product is right: its spec is to follow what was observed. */
export const markSpecOkInputSchema = z.object({
  teamName: testProjectSchema,
  unitId: text,
  unitName: text,
  specDoc: z.string().nullable().default(null),
  ...caseSchema.shape,
  /** What was observed, to be written into the spec. */
  details: z.array(z.string()).default([]),
  /** The finding ticket; the platform completes it once the spec is changed. */
  issue: z.object({ id: text, identifier: text }).nullable().default(null),
  /** Further cases of the same ticket. */
  extraCases: z.array(caseSchema).max(19).default([]),
});
export type MarkSpecOkInput = z.input<typeof markSpecOkInputSchema>;
export type SpecFix = z.output<typeof markSpecOkInputSchema>;
export const markSpecOkResultSchema = simpleResultSchema;
