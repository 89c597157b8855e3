/** A panel's heading with a small caption. */
export const CaptionedTitle = ({ caption, children }: { caption: string; children: string }) => (
  <>
    {children}{' '}
    <span className="ml-1 font-sans text-[10px] font-semibold tracking-wider text-mute uppercase">{caption}</span>
  </>
);
