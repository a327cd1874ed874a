import { onMisfit } from '../../proto/write';

// The renderer asks for the browser's name while its modules load.
Object.defineProperty(globalThis, 'navigator', {
  value: { userAgent: 'node', platform: 'node', maxTouchPoints: 0 },
  configurable: true,
});

onMisfit((error) => {
  throw error;
});
