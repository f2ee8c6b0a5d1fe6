/*
 * Shows a list that is put in order by dragging, and the two dialogs that ask for a choice or a
 * text. The dragged order is stored when a move ends, and the answers of both dialogs land in one
 * line of text below the buttons.
 */
import { useState } from 'react'
import { Button, LabeledRow } from '~/component'
import { DashedHorizontalLine, DraggableFlatList, showPromptDialog, showSelectDialog, View } from '~/platform/ui'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { Group } from './Group'

export function ListGallery() {
  const { color } = useUi()
  // The strings are both the data and the labels. onMoveEnd hands over the complete new order,
  // which must be stored here, as the list is drawn from this state.
  const [order, setOrder] = useState(['Feeding', 'Sleep', 'Diaper'])
  // Shared by both buttons, so the later answer replaces the earlier one. The prompt's result goes
  // through String(), so a null would appear as the word 'null'.
  const [answer, setAnswer] = useState('Nothing chosen yet')
  const grip = (
    <Body color="grayMedium" size={20}>
      ≡
    </Body>
  )
  return (
    <>
      <Group title="Order by dragging">
        <DraggableFlatList
          data={order}
          onMoveEnd={({ data }) => setOrder(data)}
          renderItem={({ item, move, moveEnd }) => (
            <TouchableView
              accessibilityLabel={`Move ${item}`}
              onPressIn={move}
              onPressOut={moveEnd}
              style={{ backgroundColor: color.whiteSurface, touchColor: 'transparent' }}
            >
              <LabeledRow fixedChildren label={item}>
                {grip}
              </LabeledRow>
            </TouchableView>
          )}
          scrollEnabled={false}
        />
        <View style={{ margin: 16 }}>
          <DashedHorizontalLine color={color.grayMedium} style={{ height: 1 }} />
        </View>
      </Group>
      <Group title="Dialogs">
        <View style={{ gap: 12, marginHorizontal: 16 }}>
          <Button
            label="Choose a unit"
            onPress={async () => {
              const index = await showSelectDialog(units, { title: 'Unit' })
              // A missing index becomes -1, which no array entry has, and so ends in 'Dismissed'.
              // Index 0 passes through ?? unharmed and gives 'Millilitres'.
              setAnswer(units[index ?? -1] ?? 'Dismissed')
            }}
            secondary
            style={{ borderWidth: 1 }}
          />
          <Button
            label="Type a name"
            onPress={async () => setAnswer(String(await showPromptDialog('Name')))}
            secondary
            style={{ borderWidth: 1 }}
          />
          <Body center>{answer}</Body>
        </View>
      </Group>
    </>
  )
}

const units = ['Millilitres', 'Fluid ounces']
