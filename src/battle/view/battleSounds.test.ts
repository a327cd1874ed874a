/*
 * Loads the skill and effect tables from disk and fails if a skill has effects but none of them
 * leads to a sound.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { soundOfEffect } from './battleSounds';

it('has a sound for each skill that shows effects', () => {
  const tables = ['Skill', 'Effect'].map((name) => [
    name,
    JSON.parse(readFileSync(`content/tables/${name}.json`, 'utf8')),
  ]);
  TemplateReader.useTables(Object.fromEntries(tables));
  const silentSkills = TemplateReader.getTemplateArray(TemplateReader.SKILL).filter((skill) => {
    const { eff, releff, bulleteff, fulleff, confulleff } = skill;
    // `Number` drops entries that are 0 or not numeric, so `undefined` from an absent column does
    // not count as an effect.
    const effects = [eff, releff, bulleteff, fulleff, confulleff].flatMap((ids) =>
      splitList(String(ids)).filter(Number),
    );
    // One effect with a sound is enough.
    return effects.length > 0 && !effects.some(soundOfEffect);
  });
  expect(silentSkills.map(({ id, name }) => `${id} ${name}`)).toEqual([]);
});
