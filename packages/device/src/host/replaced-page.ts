/** Without a script, so that reloading it or restoring its tab takes nothing back. */
export const REPLACED_PAGE = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>Brivel</title>
<style>
  :root { color-scheme: light dark; }
  body {
    display: grid; place-items: center; min-height: 100dvh; margin: 0; text-align: center;
    background: light-dark(#f4f6f8, #0f151c); color: light-dark(#16202c, #eef3f8);
    font: 400 16px/1.45 Roboto, system-ui, sans-serif;
  }
  main { max-width: 440px; padding: 24px; }
  h1 { margin: 0; font-size: 24px; line-height: 1.25; }
  p { margin: 8px 0 24px; color: light-dark(#566475, #a5b3c2); }
  a {
    display: inline-block; padding: 14px 24px; border-radius: 12px; font-weight: 600; text-decoration: none;
    background: light-dark(#2563eb, #83adff); color: light-dark(#fff, #0f151c);
  }
</style>
<main>
  <h1>Brivel is open in another window</h1>
  <p>This device runs one register at a time, so this window has stopped.</p>
  <a href="/">Use Brivel here</a>
</main>
</html>
`;
