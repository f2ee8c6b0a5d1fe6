import type { ReactNode } from 'react'

/** `empty` is what stands there while there is nothing to show. */
export function Section({ title, empty, children }: { title: string; empty?: string | false; children: ReactNode }) {
  return (
    <section>
      <h2>{title}</h2>
      {empty && <p>{empty}</p>}
      {children}
    </section>
  )
}

export function Switch({ label, on, onChange }: { label: string; on: boolean; onChange(on: boolean): void }) {
  return (
    <label className="switch">
      <span>{label}</span>
      <input
        type="checkbox"
        role="switch"
        aria-checked={on}
        checked={on}
        onChange={(event) => onChange(event.target.checked)}
      />
    </label>
  )
}
