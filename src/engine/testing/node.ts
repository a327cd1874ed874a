import { onMisfit } from '../../proto/write';

// The renderer's modules read `navigator.userAgent` while they load.
Object.defineProperty(globalThis, 'navigator', {
  value: { userAgent: 'node', platform: 'node', maxTouchPoints: 0 },
  configurable: true,
});

onMisfit((error) => {
  throw error;
});
