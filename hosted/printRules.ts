import { databaseRules } from './rules'

console.log(JSON.stringify(databaseRules, null, 2))
