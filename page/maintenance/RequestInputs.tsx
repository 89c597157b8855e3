/*
 * Shows what a request was made from: its purpose, its operations and, if the request holds one,
 * the exchange with the AI. Everything is read-only and comes from the request itself, not from
 * the editor's store, so it shows what was submitted even while a new request is being written.
 * Each operation gets a row with its path, a description and, when there is one, the payload
 * behind a disclosure.
 */
import { Bot, ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { type DataOperation, describeOperation } from '#shared/maintenance/operations';
import type { DataMaintenanceRequest } from '#shared/maintenance/requests';
import { Panel } from '../kit';
import { AnswerText } from './AnswerText';
import { OperationBadge } from './badges';
import { operationPayloadText } from './operationRows';

/** What a request was made of. */
export function RequestInputs({ request }: { request: DataMaintenanceRequest }) {
  // A missing exchange leaves its part out, whereas an empty purpose is still shown, marked as not
  // filled in. Operation paths serve as React keys in the list, so a path is expected only once
  // per request.
  const { purpose, operations, assistant } = request;
  // The answer starts closed. AnswerText only reports the toggle; whether it is open is decided
  // here.
  const [isAnswerOpen, setIsAnswerOpen] = useState(false);
  return (
    <Panel
      title={
        <>
          依頼時の入力内容
          <span className="block text-xs font-normal text-mute">
            この依頼を作ったときの目的・操作・AIとのやり取りです。
          </span>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <Part title="目的・背景">
          <p className="text-sm wrap-anywhere whitespace-pre-wrap">{purpose || '(未記入)'}</p>
        </Part>
        <Part title={`操作(${operations.length}件)`}>
          <ul className="divide-y divide-line rounded-lg border border-line">
            {operations.map((operation) => (
              <OperationRow key={operation.path} operation={operation} />
            ))}
          </ul>
        </Part>
        {assistant && (
          <Part title="AIへの依頼" icon={<Bot aria-hidden className="size-3.5" />}>
            <p className="text-sm wrap-anywhere whitespace-pre-wrap">{assistant.instruction}</p>
            <AnswerText answer={assistant.answer} open={isAnswerOpen} onToggle={() => setIsAnswerOpen(!isAnswerOpen)} />
          </Part>
        )}
      </div>
    </Panel>
  );
}

/**
 * A titled section, shared by the three parts so that their headings look alike. The icon is
 * optional and stands before the title.
 */
const Part = ({ title, icon, children }: { title: string; icon?: ReactNode; children: ReactNode }) => (
  <section className="flex min-w-0 flex-col gap-1.5">
    <h3 className="flex items-center gap-1.5 font-sans text-xs text-mute">
      {icon}
      {title}
    </h3>
    {children}
  </section>
);

/**
 * A component for display only, not to be confused with the OperationRow type from operationRows,
 * which is a row being edited.
 */
function OperationRow({ operation }: { operation: DataOperation }) {
  // Computed once, because it decides whether the disclosure exists and then fills it. The
  // disclosure is a native details element, so it needs no state and each row opens on its own.
  const payload = operationPayloadText(operation);
  return (
    <li className="px-3 py-2">
      <div className="flex items-start gap-2">
        <OperationBadge op={operation.op} />
        <div className="min-w-0 flex-1">
          <p className="font-mono text-sm wrap-anywhere">{operation.path}</p>
          <p className="text-xs wrap-anywhere text-mute">{describeOperation(operation)}</p>
        </div>
      </div>
      {payload !== '' && (
        <details className="group mt-1">
          <summary className="flex min-h-7 w-fit cursor-pointer list-none items-center gap-1 text-xs font-semibold text-mute hover:text-ink">
            <ChevronRight aria-hidden className="size-3.5 transition-transform duration-150 group-open:rotate-90" />
            指定した内容(JSON)
          </summary>
          <pre className="max-h-80 overflow-auto rounded-lg border border-line bg-well px-3 py-2 font-mono text-xs leading-relaxed wrap-anywhere whitespace-pre-wrap scrollbar-thin">
            {payload}
          </pre>
        </details>
      )}
    </li>
  );
}
