/** The label of a field, with a word on what it is for. */
export const Marked = ({ mark, children }: { mark: string; children: string }) => (
  <>
    {children} <span className="ml-1 font-normal">{mark}</span>
  </>
);
