import { parentPort, workerData } from 'node:worker_threads'
import Database from 'libsql'

// Moves what the log gathered into the database file. It waits for the disk, so it has a thread of its own.
const db = new Database(workerData)
db.exec('pragma busy_timeout = 5000')
parentPort?.on('message', (message) => {
  if (message === 'begin') db.prepare('pragma wal_checkpoint(passive)').all()
  else {
    db.close()
    parentPort?.close()
  }
})
