import { readFileSync } from 'node:fs';

// What every page of the program begins with; an index.html holds only its title, its root and its script.
const POLICY = [
  "default-src 'self'",
  "script-src 'self'",
  "worker-src 'self' blob:",
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self' data:",
  // Flags come from the web.
  "img-src 'self' data: blob: https:",
  "media-src 'self' data: blob:",
  // Each page names its own servers once it knows them. Never 'self': of a page from a file that is the whole disk.
  'connect-src data: blob: http: https: ws: wss:',
  // Messages from other people stand in frames of the page's own text, which this lets through.
  "frame-src 'none'",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ');

const icon = readFileSync(new URL('../assets/icons/64x64.png', import.meta.url), 'base64');

const HEAD = `
    <meta charset="utf-8" />
    <link rel="icon" href="data:image/png;base64,${icon}" />
    <meta http-equiv="Content-Security-Policy" content="${POLICY}" />
    <style>
      /* Shown before the application has come. */
      html { background: #1c1e22; }
      html.light { background: #fff; }
      body { margin: 0; }
      .fallback-spinner { display: grid; place-items: center; height: 100vh; }
      .component-loader { position: relative; width: 48px; height: 48px; }
      .component-loader .effects {
        position: absolute; inset: 0; border: 3px solid transparent; border-left-color: #30a9d6;
        border-radius: 50%; animation: turn 1s linear infinite;
      }
      .component-loader .effect-2 { opacity: 0.5; animation-duration: 1.5s; }
      .component-loader .effect-3 { opacity: 0.25; animation-duration: 2s; }
      @keyframes turn { to { transform: rotate(1turn); } }
      /* A hidden window goes on painting, so that it comes up at once: what moved in it would cost all day. */
      html[data-unseen] *, html[data-unseen] ::before, html[data-unseen] ::after {
        animation-play-state: paused !important; caret-animation: manual;
      }
      @media (prefers-reduced-motion: reduce) { .component-loader .effects { animation-duration: 6s; } }
    </style>`;

const SPINNER = `<div class="fallback-spinner">
        <div class="loading component-loader">
          <div class="effect-1 effects"></div>
          <div class="effect-2 effects"></div>
          <div class="effect-3 effects"></div>
        </div>
      </div>`;

/** Runs before the first paint. Added last: the bundler has nothing to do with it. */
const THEME = '<script src="../theme.js"></script>';

export const pageHead = () => [
  {
    name: 'page-head',
    transformIndexHtml: {
      order: 'pre',
      handler: (html) => html.replace('</title>', `</title>${HEAD}`).replace('<!-- spinner -->', SPINNER),
    },
  },
  {
    name: 'page-theme',
    transformIndexHtml: {
      order: 'post',
      handler: (html) => html.replace('<style>', `${THEME}\n    <style>`),
    },
  },
];
