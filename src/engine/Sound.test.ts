/*
 * Checks the shared `sound` object against headless audio, whose `audio` list records the channels
 * in the order they were started. Because `sound` outlives a test, music and volumes set in one
 * test would carry over into the next.
 */
import { expect, it } from 'vitest';
import { Callback } from './Callback';
import { sound } from './Sound';
import { startHeadless } from './testing/headless';

it('plays one piece of music at a time, and mutes sounds and music separately', () => {
  const { audio } = startHeadless().platform;
  sound.playMusic('a.mp3');
  sound.playMusic('b.mp3');
  expect(audio.map((one) => [one.url, one.playing, one.loops])).toEqual([
    ['a.mp3', false, 0],
    ['b.mp3', true, 0],
  ]);
  sound.playSound('hit.mp3', 0);
  sound.soundMuted = true;
  // A muted request creates no channel, so `audio[3]` below is the next audible hit.
  expect(sound.playSound('hit.mp3')).toBeNull();
  expect([audio[1].volume, audio[2].playing]).toEqual([1, false]);
  sound.musicMuted = true;
  expect([audio[1].playing, audio[1].volume]).toEqual([true, 0]);
  sound.musicMuted = sound.soundMuted = false;
  sound.setSoundVolume(0.5, 'hit.mp3');
  // Muting emptied the list of running sounds, so this request does not count as a repeat.
  sound.playSound('hit.mp3');
  expect([audio[1].volume, audio[3].volume]).toEqual([1, 0.5]);
  sound.stopMusic();
});

it('plays a sound once if it is requested twice at the same time, and calls both callbacks', () => {
  const { audio } = startHeadless().platform;
  const ended: number[] = [];
  const first = sound.playSound(
    'arrow.mp3',
    1,
    Callback.of(null, () => ended.push(1)),
  );
  expect(
    sound.playSound(
      'arrow.mp3',
      1,
      Callback.of(null, () => ended.push(2)),
    ),
  ).toBe(first);
  expect(sound.playSound('fall.mp3')).not.toBe(first);
  // Ending the one shared channel runs both listeners.
  audio[0].onEnd?.();
  expect([audio.length, ended]).toEqual([2, [1, 2]]);
});
