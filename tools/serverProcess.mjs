// Runs in the game server before its own code, when `npm start` has started it.
import { register } from 'tsx/esm/api';

// The empty callback ignores the error when `npm start` ends while the server is loading.
register({ onImport: (url) => process.connected && process.send(url, () => {}) });
// Saves and ends when the process that started the server has ended, for whatever reason.
const end = () => process.emit('SIGTERM') || process.exit();
if (process.connected) process.on('disconnect', end);
else end();
