// Runs in the game server before its own code, when `npm start` has started it.
import { register } from 'tsx/esm/api';

register({ onImport: (url) => process.connected && process.send(url) });
// However the one that started it ends, it saves and ends too.
process.on('disconnect', () => process.emit('SIGTERM') || process.exit());
