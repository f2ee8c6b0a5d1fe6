/** A web page outside the app, which needs no other file. The title is a text, the content HTML. */
export const plainPage = (title: string, content: string): string =>
  `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width,initial-scale=1"><title>${escapeHtml(title)} – Kuvi Baby</title>
<style>
:root{color-scheme:light dark}
body{margin:0 auto;padding:10vh 24px 48px;max-width:480px;font:17px/1.5 system-ui,sans-serif;overflow-wrap:break-word}
h1,h2{font:600 28px/1.2 Newsreader,Georgia,serif;margin:0 0 16px}
h2{font-size:21px;margin:32px 0 8px;scroll-margin-top:24px}
p,ul{margin:0 0 12px}
ul{padding-left:20px}
li{margin-bottom:6px}
label{display:block}
input,button{box-sizing:border-box;width:100%;min-height:48px;margin:8px 0 16px;padding:0 14px;border:1px solid #8886;border-radius:12px;font:inherit}
button,.button{background:#1f5f8b;color:#fff;border:0;font-weight:600}
.button{display:block;text-align:center;line-height:48px;border-radius:12px;text-decoration:none;margin-top:24px}
[role=alert]{color:#c0392b;margin:0 0 16px}
</style><main><h1>${escapeHtml(title)}</h1>${content}</main></html>`

export const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, (char) => `&#${char.charCodeAt(0)};`)
