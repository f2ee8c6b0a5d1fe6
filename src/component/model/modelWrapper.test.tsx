import { expect, test, vi } from 'vitest'
import { allProps, modelWrapper } from './modelWrapper'
import { drawHidden } from './testing/drawHidden'

test('a renamed value takes its handler along, and how the reading stands hides no property of the component', async () => {
  const read = { isLoading: false, error: null, retry: () => undefined, loaded: { size: 3 } }
  const onChange = () => undefined
  const withSize = modelWrapper(() => ({ ...read, size: 3, onChange_size: onChange }), allProps('size'))
  const drawn: object[] = []
  const Screen = withSize((props: { height: number; error: string }) => {
    drawn.push(props)
    return null
  }, 'height')
  const { end } = drawHidden(<Screen error="too tall" />)
  await vi.waitFor(() =>
    expect(drawn).toEqual([{ error: 'too tall', height: 3, onChange_height: onChange, status_size: 'LOADED' }]),
  )
  end()
})
