/** The program's mark: a playhead between two clips that meet. */
export function Logo() {
  return (
    <svg width="22" height="17" viewBox="0 0 22 17" aria-hidden="true">
      <rect x="0" y="4" width="9" height="9" rx="2.5" fill="#2ec4b6" />
      <rect x="13" y="4" width="9" height="9" rx="2.5" fill="#2ec4b6" opacity="0.45" />
      <rect x="10" y="0" width="2" height="17" rx="1" fill="#f3f4f6" />
    </svg>
  );
}
