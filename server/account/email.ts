export const isEmail = (email: string): boolean =>
  email.length <= 254 &&
  /^[^\s@<>"]+@[^\s@<>"]+\.[^\s@<>".]+$/.test(email.trim()) &&
  !/[\p{Cc}\p{Surrogate}]/u.test(email.trim())
