/*
 * Checks the written music by arithmetic alone, without rendering it, and a few rendered sounds by
 * measuring them after `withLoudness`.
 */
import { expect, it } from 'vitest';
import { EFFECTS } from './effects';
import { loudness } from './loudness';
import { withLoudness } from './mp3';
import { beatsOf, MUSIC } from './music';
import { speak } from './voices';

it('has melodies as long as their chords, and pieces of whole seconds, which can be looped without a gap', () => {
  for (const [name, { tempo, bar, sections }] of Object.entries(MUSIC)) {
    let beats = 0;
    for (const { chords, melody } of sections) {
      // Each chord lasts one bar, so four chords with a `bar` of 4 need melodies of exactly 16
      // beats.
      const sectionBeats = chords.split(' ').length * bar;
      for (const [instrument, notes] of melody)
        expect(
          beatsOf(notes).reduce((sum, [, long]) => sum + long, 0),
          `${name}, ${instrument} over ${chords}`,
        ).toBe(sectionBeats);
      beats += sectionBeats;
    }
    // 32 beats at a tempo of 120 last 16 seconds, which leaves the remainder 0.
    expect(((beats * 60) / tempo) % 1, name).toBeCloseTo(0, 6);
  }
});

it('makes all sounds equally loud, without distorted peaks or a click at the end', () => {
  const captain = { id: 1001, realm: 2, job: 1, sex: 1, quality: 4, mouth: 'sad03' };
  const sounds: typeof EFFECTS = { ...EFFECTS, voice: () => speak(captain, 0) };
  for (const name of ['other/levelup', 'hero/arrow', 'building/smithy', 'voice']) {
    const track = withLoudness(sounds[name](), -18);
    // With 0 digits, a difference of less than 0.5 LUFS passes.
    expect(loudness(track), name).toBeCloseTo(-18, 0);
    expect(Math.max(...track.map(Math.abs)), name).toBeLessThan(0.97);
    expect(Math.abs(track[track.length - 1]), name).toBeLessThan(0.01);
  }
});
