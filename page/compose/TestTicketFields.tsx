/*
 * Puts together the form for a ticket test and writes each changed test back to the form store as
 * a whole.
 */
import { emptyTicketTest } from '#shared/compose/ticketTest';
import { useTicketForm } from './formContext';
import { ProjectField, TitleField } from './TicketFields';
import { TicketTestBuilder } from './TicketTestBuilder';

export function TestTicketFields() {
  const { ticketTest, change } = useTicketForm(({ ticketTest, change }) => ({ ticketTest, change }));
  // The empty test is for display; it reaches the store with the first change.
  const test = ticketTest ?? emptyTicketTest();
  return (
    <>
      <ProjectField />
      <TitleField
        label={test.mode === 'goal' ? 'タイトル（任意・未入力なら確認したいことを使用）' : 'タイトル(必須)'}
        placeholder="例: 顧客一覧の検索と表示を確認する"
      />
      <TicketTestBuilder test={test} onChange={(changed) => change({ ticketTest: changed })} />
    </>
  );
}
