/*
 * Shows a numbered list of open questions and reports each answer upwards; it keeps no state of
 * its own. A requirement with choices becomes a radio group, one without becomes a text area, and
 * both send their value through the same callback. The caller stores it and passes it back in
 * through the answers, so what is displayed is always what the caller holds.
 */
import clsx from 'clsx';
import type { RescueRequirement } from '#shared/implementation/rescue';
import { Badge, Button, TextArea } from '../kit';

/**
 * Handed to the text area as its maxLength, in characters.
 */
const ANSWER_MAX = 2000;

interface RescueDecisionsProps {
  /**
   * A requirement with no entry here is still unanswered: its radio group has nothing checked and
   * its text area is empty.
   */
  requirements: readonly RescueRequirement[];
  /** By requirement: the id of its choice, or a text where there is nothing to choose from. */
  answers: Readonly<Record<string, string>>;
  /**
   * Passes the whole requirement, not just its id, because RescueTab stores the question next to
   * the answer.
   */
  onChange(requirement: RescueRequirement, answer: string): void;
  /**
   * Set on each fieldset, which natively disables the radios, text area and button inside it, so
   * the answer components need no such prop.
   */
  disabled: boolean;
}

/** What a person must decide before the agent can go on. */
export const RescueDecisions = ({ requirements, answers, onChange, disabled }: RescueDecisionsProps) => (
  <ol className="flex flex-col gap-4">
    {requirements.map((requirement, index) => (
      <li key={requirement.id}>
        <fieldset disabled={disabled} className="flex min-w-0 flex-col gap-2">
          <legend className="mb-1 text-sm font-semibold wrap-anywhere">
            {index + 1}. {requirement.question}
          </legend>
          {requirement.scope && <p className="text-xs text-mute">対象: {requirement.scope}</p>}
          {requirement.choices ? (
            <Choices
              requirement={requirement}
              answer={answers[requirement.id]}
              onChange={(answer) => onChange(requirement, answer)}
            />
          ) : (
            <WrittenAnswer
              requirement={requirement}
              answer={answers[requirement.id]}
              onChange={(answer) => onChange(requirement, answer)}
            />
          )}
        </fieldset>
      </li>
    ))}
  </ol>
);

/**
 * Common to both kinds of answer, so the list can treat them alike; the requirement is already
 * bound into onChange here.
 */
interface AnswerProps {
  requirement: RescueRequirement;
  answer: string | undefined;
  onChange(answer: string): void;
}

/**
 * The value reported is the id of the choice, never its label or text. A choice with a blocker
 * shows the reason but can still be selected. The radio name contains the requirement id, so that
 * picking an answer to one question does not clear the radio of another.
 */
const Choices = ({ requirement, answer, onChange }: AnswerProps) => (
  <div role="radiogroup" aria-label={requirement.question} className="flex flex-col gap-2">
    {requirement.choices?.map((choice) => (
      <label
        key={choice.id}
        className={clsx(
          'flex cursor-pointer items-start gap-2 rounded-lg border px-3 py-2 text-sm has-disabled:cursor-default has-disabled:opacity-60',
          'has-focus-visible:outline-2 has-focus-visible:outline-accent',
          choice.id === answer ? 'border-accent bg-accent/6' : 'border-line bg-surface hover:border-accent',
        )}
      >
        <input
          type="radio"
          name={`rescue-${requirement.id}`}
          className="mt-1 outline-none"
          checked={choice.id === answer}
          onChange={() => onChange(choice.id)}
        />
        <span className="min-w-0 wrap-anywhere">
          <span className="flex flex-wrap items-center gap-2">
            <strong>{choice.label}</strong>
            {choice.id === requirement.recommendedChoiceId && <Badge tone="accent">推奨</Badge>}
          </span>
          <span className="block">{choice.answer}</span>
          <span className="block text-xs text-mute">影響: {choice.impact}</span>
          {choice.blocker && (
            <span className="block text-xs text-warning">この案では再開できません: {choice.blocker}</span>
          )}
        </span>
      </label>
    ))}
  </div>
);

/**
 * The empty default keeps the text area controlled before there is an answer. A recommended answer
 * is only displayed at first; it becomes the answer when the button is pressed, and then replaces
 * whatever was typed.
 */
const WrittenAnswer = ({ requirement: { question, recommendedAnswer }, answer = '', onChange }: AnswerProps) => (
  <>
    {recommendedAnswer && <p className="text-xs wrap-anywhere text-mute">推奨初期値: {recommendedAnswer}</p>}
    <TextArea
      grow
      rows={2}
      aria-label={question}
      value={answer}
      maxLength={ANSWER_MAX}
      placeholder="採用する値・方針を入力してください"
      onChange={(event) => onChange(event.target.value)}
    />
    {recommendedAnswer && (
      <Button size="small" tone="quiet" className="self-start" onClick={() => onChange(recommendedAnswer)}>
        この推奨値を採用する
      </Button>
    )}
  </>
);
