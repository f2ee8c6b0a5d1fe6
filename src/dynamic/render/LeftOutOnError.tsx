import { Component, type ReactNode } from 'react'
import { named } from '~/client/log'

const log = named('dynamic/render')

interface Props {
  /** The part of a document that is drawn; another one gets another try. */
  of: unknown
  instead?: ReactNode
  children: ReactNode
}

/** Keeps a part of a document that can't be drawn from taking the screen around it down. */
export class LeftOutOnError extends Component<Props, { of: unknown; failed: boolean }> {
  override state = { of: this.props.of, failed: false }

  static getDerivedStateFromProps({ of }: Props, state: { of: unknown }) {
    return of === state.of ? null : { of, failed: false }
  }
  static getDerivedStateFromError() {
    return { failed: true }
  }
  override componentDidCatch(error: unknown): void {
    log.warn('a part of a page was left out', error)
  }
  override render() {
    return this.state.failed ? this.props.instead : this.props.children
  }
}
