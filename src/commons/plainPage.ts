import { moon } from './logoPath'

/** A web page outside the app that looks like it. The title is a text, the content HTML. It needs no other file: without that of the headings, they are in the device's own serif. */
export const plainPage = (title: string, content: string): string =>
  `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width,initial-scale=1"><title>${escapeHtml(title)} – Kuvi Baby</title>
<style>
@font-face{font-family:Newsreader;src:url(/assets/newsreader.woff2);font-display:swap}
:root{color-scheme:light dark;--ground:#fefbf8;--surface:#fff;--text:#403f3b;--tint:#31537c;--fill:#31537c;--line:#e6e6e6}
@media (prefers-color-scheme:dark){:root{--ground:#222634;--surface:#2c313d;--text:#fff;--tint:#fff;--fill:#535c6f;--line:#60697c}}
body{margin:0 auto;padding:8px 24px 48px;max-width:480px;font:1rem/1.5 -apple-system,BlinkMacSystemFont,"Segoe UI",Roboto,Helvetica,Arial,sans-serif;background:var(--ground);color:var(--text);overflow-wrap:break-word}
a{color:var(--tint)}
h1,h2,.home{font:400 1.75rem/1.2 Newsreader,Georgia,serif;color:var(--tint)}
h1{margin:24px 0 16px}
h2{font-size:1.3125rem;margin:32px 0 8px;scroll-margin-top:24px}
.home{display:inline-flex;align-items:center;gap:8px;min-height:44px;font-size:1.125rem;text-decoration:none}
.home svg{height:24px;fill:currentColor}
.home::before{content:"";width:9px;height:9px;margin:0 4px;border:solid;border-width:0 0 2px 2px;transform:rotate(45deg)}
p,ul{margin:0 0 12px}
ul{padding-left:20px}
li{margin-bottom:6px}
label{display:block}
input,button{box-sizing:border-box;width:100%;min-height:48px;margin:8px 0 16px;padding:0 14px;border:1px solid var(--line);border-radius:12px;background:var(--surface);color:inherit;font:inherit}
button,.button{min-height:60px;border:0;border-radius:30px;background:var(--fill);color:#fff;font-weight:500}
.button{display:grid;place-items:center;text-decoration:none;margin-top:24px}
[role=alert]{color:#c0392b;margin:0 0 16px}
</style><a class="home" href="/"><svg viewBox="0 0 74 74" aria-hidden="true"><path fill-rule="evenodd" d="${moon}"/></svg>Kuvi Baby</a><main><h1>${escapeHtml(title)}</h1>${content}</main></html>`

export const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, (char) => `&#${char.charCodeAt(0)};`)
