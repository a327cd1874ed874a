// Runs in the game server before its own code, when `npm start` has started it.
import { register } from 'tsx/esm/api';

// Whoever ends it while it still loads hears no complaint.
register({ onImport: (url) => process.connected && process.send(url, () => {}) });
// However the one that started it ends, it saves and ends too.
const end = () => process.emit('SIGTERM') || process.exit();
if (process.connected) process.on('disconnect', end);
else end();
