/** The steps of a new account, from the welcome slides on. */
import type { Phone } from './browser'

export async function signUp(phone: Phone, name: string, way: 'register' | 'registerJoin' = 'register') {
  await phone.press('next')
  await phone.press(way)
  await phone.type('name', name)
  await phone.type('email', `${name.toLowerCase()}@home.test`)
  await phone.type('password', 'green-apple-7')
  await phone.press('register')
}

export async function tellBaby(phone: Phone, name: string, birthDate: Date) {
  await phone.see('Tell us about your baby')
  await phone.type('name_0', name)
  await phone.pickDate('birthDate_0', birthDate)
  await phone.press('next')
}

export async function invite(phone: Phone, name: string) {
  await phone.press('invite')
  await phone.type('name', name)
  await phone.type('email', `${name.toLowerCase()}@home.test`)
  await phone.press('send')
}
