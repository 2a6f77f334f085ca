/** Like Android's own alert, the dialog follows the system's light or dark, not the app's theme. */
export const DIALOG_STYLE = `
.device-dialog {
  --surface: #fff; --border: #dfe4ea; --hover: #eef1f4; --ink: #16202c; --medium: #566475;
  --primary: #2563eb; --danger: #c2362b; --on-accent: #fff;
  box-sizing: border-box; width: min(440px, 100vw - 32px); max-width: none; max-height: none; padding: 0;
  border: 1px solid var(--border); border-radius: 20px; background: var(--surface); color: var(--ink);
  box-shadow: 0 16px 48px rgb(0 0 0 / 0.28); font: 400 16px/1.45 Roboto, system-ui, sans-serif;
}
@media (prefers-color-scheme: dark) {
  .device-dialog {
    --surface: #18212b; --border: #46566a; --hover: #222d39; --ink: #eef3f8; --medium: #a5b3c2;
    --primary: #83adff; --danger: #ff8f83; --on-accent: #0f151c;
    color-scheme: dark;
  }
}
.device-dialog::backdrop { background: rgb(8 12 18 / 0.56); }
.device-dialog > div {
  box-sizing: border-box; display: flex; flex-direction: column; max-height: calc(100dvh - 48px); padding: 24px;
}
.device-dialog h2 { margin: 0; font-size: 20px; line-height: 1.25; font-weight: 700; overflow-wrap: anywhere; }
.device-dialog p {
  margin: 8px 0 0; color: var(--medium); white-space: pre-wrap; overflow-wrap: anywhere; overflow-y: auto;
}
.device-dialog .buttons { display: flex; flex-wrap: wrap; gap: 8px; margin-top: 24px; }
.device-dialog .buttons:has(> :nth-child(3)) { flex-direction: column; }
.device-dialog button {
  flex: 1 1 auto; min-width: 120px; min-height: 48px; padding: 8px 16px; font: inherit; font-weight: 600;
  border: 1px solid var(--border); border-radius: 12px; background: none; color: inherit; cursor: pointer;
  --accent: var(--primary);
}
.device-dialog button:hover { background: var(--hover); }
.device-dialog button:focus-visible { outline: 2px solid var(--primary); outline-offset: 2px; }
.device-dialog button.destructive { --accent: var(--danger); color: var(--danger); }
.device-dialog button:last-child:not(.cancel) {
  border-color: var(--accent); background: var(--accent); color: var(--on-accent);
}
`;
