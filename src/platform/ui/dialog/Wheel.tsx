import { type KeyboardEvent, useEffect, useRef } from 'react'

export interface WheelProps {
  label: string
  values: readonly string[]
  index: number
  onChange: (index: number) => void
}

/** The height of one line, as in `css.ts`. */
const LINE = 40

/** One column of a picker: flick it, press a line, use the arrow keys or type the value. */
export function Wheel({ label, values, index, onChange }: WheelProps) {
  const column = useRef<HTMLDivElement>(null)
  const typed = useRef({ text: '', at: 0 })
  // the scroll position leads while a finger moves it; otherwise it follows the index, e.g. when a shorter month cuts the day
  const rolling = useRef(false)

  useEffect(() => {
    const node = column.current
    if (!node || rolling.current) return
    const top = index * LINE
    if (Math.abs(node.scrollTop - top) > 1) node.scrollTop = top
  }, [index])

  useEffect(() => {
    const node = column.current
    if (!node) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const onScroll = () => {
      rolling.current = true
      clearTimeout(timer)
      timer = setTimeout(() => {
        rolling.current = false
      }, 120)
      const at = Math.round(node.scrollTop / LINE)
      if (node.dataset.at !== String(at)) {
        node.dataset.at = String(at)
        onChange(Math.min(Math.max(at, 0), values.length - 1))
      }
    }
    node.addEventListener('scroll', onScroll, { passive: true })
    return () => {
      clearTimeout(timer)
      node.removeEventListener('scroll', onScroll)
    }
  }, [onChange, values.length])

  const turnTo = (next: number, smooth = true) =>
    column.current?.scrollTo({
      top: Math.min(Math.max(next, 0), values.length - 1) * LINE,
      behavior: smooth ? 'smooth' : 'auto',
    })

  const onKeyDown = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1, PageDown: 5, PageUp: -5 }[event.key]
    if (step) turnTo(index + step, false)
    else if (event.key === 'Home') turnTo(0, false)
    else if (event.key === 'End') turnTo(values.length - 1, false)
    else if (event.key.length === 1 && /\w/.test(event.key)) {
      const now = performance.now()
      typed.current = {
        text: (now - typed.current.at < 1000 ? typed.current.text : '') + event.key.toLowerCase(),
        at: now,
      }
      const found = values.findIndex((value) => matches(value, typed.current.text))
      if (found >= 0) turnTo(found, false)
    } else return
    event.preventDefault()
  }

  return (
    <div
      ref={column}
      className="ui-wheel"
      role="spinbutton"
      tabIndex={0}
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={values.length - 1}
      aria-valuenow={index}
      aria-valuetext={values[index]}
      onKeyDown={onKeyDown}
    >
      {values.map((value, at) => (
        // biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for fingers; the column itself takes the keys
        // biome-ignore lint/a11y/useKeyWithClickEvents: as above
        <div key={value} className="ui-wheel-line" data-chosen={at === index || undefined} onClick={() => turnTo(at)}>
          {value}
        </div>
      ))}
    </div>
  )
}

/** "5" finds "05" and "5", "ma" finds "March". */
const matches = (value: string, typed: string): boolean =>
  /^\d+$/.test(typed) ? /^\d+$/.test(value) && Number(value) === Number(typed) : value.toLowerCase().startsWith(typed)
