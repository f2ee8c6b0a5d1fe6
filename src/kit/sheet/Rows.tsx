import { Children, Fragment, isValidElement, type ReactNode } from 'react'
import { useWasShown } from '~/component/basic/useWasShown'
import { View } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { setDisplay } from '~/ui/style'

interface RowsProps {
  /** A row each; those of a fragment or of further `Rows` count singly. */
  children?: ReactNode
  /** Out of sight, while the rows keep their state. They are drawn when they are first shown. */
  hidden?: boolean
}

/** Rows with a line below each. */
export function Rows({ children, hidden }: RowsProps) {
  const isDrawn = useWasShown(!hidden)
  return <View style={setDisplay(!hidden)}>{isDrawn && withLines(children)}</View>
}

/** Rows that a component of their own draws, and that count as one among `Rows`: the lines are only between them. */
export function RowGroup({ children }: Pick<RowsProps, 'children'>) {
  return Children.toArray(children).map((row, index) => (
    <Fragment key={isValidElement(row) ? row.key : index}>
      {index > 0 && <Sep />}
      {row}
    </Fragment>
  ))
}

const withLines = (rows: ReactNode): ReactNode =>
  Children.map(rows, (row) => {
    if (!isValidElement<RowsProps>(row)) return null
    if (row.type === Rows) return row
    if (row.type === Fragment) return withLines(row.props.children)
    return (
      <>
        {row}
        <Sep />
      </>
    )
  })
