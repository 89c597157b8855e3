/** Fine noise, so that the large soft glows show no bands. */
const GRAIN = `url("data:image/svg+xml;utf8,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="240" height="240"><filter id="grain"><feTurbulence type="fractalNoise" baseFrequency="0.9" numOctaves="4" stitchTiles="stitch"/></filter><rect width="100%" height="100%" filter="url(#grain)"/></svg>',
)}")`;

/** Behind the login and the first-run wizard: the theme's canvas, and in plain themes slowly drifting light. */
export function SetupBackdrop() {
  return (
    <div aria-hidden className="theme-canvas pointer-events-none absolute inset-0 overflow-hidden">
      <div className="setup-atmosphere">
        <div className="setup-glow setup-glow-near" />
        <div className="setup-glow setup-glow-far" />
        <div className="absolute inset-0 opacity-5" style={{ backgroundImage: GRAIN }} />
        <div className="absolute inset-x-0 bottom-0 h-1/3 bg-linear-to-b from-transparent to-bg-deep" />
      </div>
    </div>
  );
}
