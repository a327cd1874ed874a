/*
 * Drives the music and sound manager against a headless platform and checks which entries of its
 * audio list are playing. The manager's static fields, the stage and the stored values are shared
 * by all tests, so state and listeners left by one test reach the next.
 */
import { expect, it } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { SceneMusicType } from '../../core/SceneMusicType';
import { TemplateReader } from '../../core/TemplateReader';
import { SoundType } from '../../core/SoundType';
import { sound } from '../../engine/Sound';
import { stage } from '../../engine/Stage';
import { startHeadless } from '../../engine/testing/headless';
import { CharData } from '../../player/CharData';
import { QF_SoundManager } from './QF_SoundManager';

const world = startHeadless();
const { audio, values } = world.platform;
ManageBasis.CharData = CharData;
const playing = () => audio.filter((one) => one.playing).map((one) => one.url.split('/').pop());

it('plays the latest requested music when the window regains focus, unless music is off', () => {
  QF_SoundManager.playerMusic(SceneMusicType.BATTLE, 'river');
  stage.setFocused(false);
  expect(playing()).toEqual([]);
  // Without focus, `playerMusic` only remembers the request; the focus listener then finds a URL
  // that differs from the paused one and starts it.
  QF_SoundManager.playerMusic(SceneMusicType.BATTLE, 'fort');
  stage.setFocused(true);
  expect(playing()).toEqual(['fort.mp3']);
  stage.setFocused(false);
  // The focus listener resumes music only when the stored setting equals 1, so 2 keeps it silent.
  values.set('UID0_music', '2');
  stage.setFocused(true);
  expect(playing()).toEqual([]);
  values.clear();
  QF_SoundManager.musicMuted = true;
  // Unmuting calls `playerMusic` again with the remembered scene and battle music, which brings
  // back the fort.
  QF_SoundManager.musicMuted = false;
  expect(playing()).toEqual(['fort.mp3']);
  QF_SoundManager.playerMusic(SceneMusicType.LOGIN);
  expect(playing()).toEqual(['login.mp3']);
  // No music entry has this ID, so the wanted URL is empty and the music stops.
  QF_SoundManager.playerMusic(99);
  expect(playing()).toEqual([]);
});

it('plays no sounds while the page is hidden, where a battle continues', () => {
  const playing = () => audio.filter((one) => one.playing && one.url.includes('/hero/')).length;
  QF_SoundManager.playSound(SoundType.HERO, 'arrow');
  expect(playing()).toBe(1);
  // The listener that stops sounds here was added by the first `playerMusic` call, in the test
  // above.
  stage.setShown(false);
  QF_SoundManager.playSound(SoundType.HERO, 'sword');
  expect(playing()).toBe(0);
  stage.setShown(true);
  QF_SoundManager.playSound(SoundType.HERO, 'sword');
  expect(playing()).toBe(1);
});

it('starts with the latest settings of the device, before the player has logged in', () => {
  QF_SoundManager.musicMuted = true;
  // The page is opened again.
  sound.musicMuted = false;
  // The line above bypasses the manager's setter, so storage still holds '1' for music.
  QF_SoundManager.restoreLastSettings();
  expect([QF_SoundManager.musicMuted, QF_SoundManager.soundMuted]).toEqual([true, false]);
  QF_SoundManager.musicMuted = false;
});

it('stops the level-up sound when the next one starts', () => {
  TemplateReader.useTables({ Audio: { key: ['id', 'filename'], data: [[116, 'level']] } });
  for (let level = 0; level < 3; level++) {
    QF_SoundManager.playOtherSound(116);
    world.advance(200);
  }
  expect(playing().filter((name) => name === 'level.mp3')).toHaveLength(1);
});

it('plays only one building sound at a time', () => {
  TemplateReader.useTables({
    Building: {
      key: ['id', 'audio'],
      data: [
        [1, 'barracks'],
        [2, 'market'],
      ],
    },
  });
  for (const id of [1, 1, 2]) QF_SoundManager.playBuildSound(id);
  expect(audio.slice(-2).map((one) => [one.url.split('/').pop(), one.playing])).toEqual([
    ['barracks.mp3', false],
    ['market.mp3', true],
  ]);
  // After sounds were muted, the same sound can start again.
  QF_SoundManager.soundMuted = true;
  // Muting ran `stopAllSound`, which ended the market sound.
  QF_SoundManager.soundMuted = false;
  expect(QF_SoundManager.playBuildSound(2)).not.toBeNull();
});
