/*
 * Checks that translation reaches the texts players see and that lists for translators keep
 * earlier work. An invented language, built from the texts that `allTexts` collects, fills the
 * language table once before the tests. Each screen is then created and searched for vowels that
 * stayed plain. The remaining tests pass small inputs to the table translation and the list
 * functions.
 */
import { readFileSync } from 'node:fs';
import { beforeAll, expect, it } from 'vitest';
import { TemplateReader } from '../src/core/TemplateReader';
import { UiComponent } from '../src/engine/ui/UiComponent';
import { UiConfig } from '../src/engine/ui/UiConfig';
import { UiInput } from '../src/engine/ui/UiInput';
import type { UiObject } from '../src/engine/ui/UiObject';
import { UiPackage } from '../src/engine/ui/UiPackage';
import { UiText } from '../src/engine/ui/UiText';
import { startPanels } from '../src/ui/framework/testing/panels';
import { translatedTables } from './content/buildTables';
import { allTexts, keepTranslations, numberedRows } from './words';

/** A made-up language: no English vowel is left. */
const madeUp = (text: string) =>
  text.replace(/(\{\w+\}|\[[^\]]*\]|<[^>]*>)|[aeiou]/gi, (letter, mark) => mark ?? `${letter}\u0308`);
/**
 * Marks go first, because `madeUp` leaves their vowels plain: "{name} Buy" keeps the "a" and "e"
 * of its mark.
 */
const isEnglish = (text: string) => /[aeiou](?!\u0308)/i.test(text.replace(/\{\w+\}|\[[^\]]*\]|<[^>]*>/g, ''));

const translated = translatedTables(new Map(allTexts().map((text) => [text, madeUp(text)])));

beforeAll(() => {
  startPanels();
  TemplateReader.useTables({ Language: translated('Language') });
  UiConfig.language = (id) => TemplateReader.getLanguageById(String(id));
});

/**
 * An input gives its prompt, not its content. Components are searched to any depth, and other
 * objects give an empty list.
 */
function textsIn(object: UiObject): string[] {
  if (object instanceof UiInput) return [object.prompt];
  if (object instanceof UiText) return [object.text];
  return object instanceof UiComponent ? object.children.flatMap(textsIn) : [];
}

it('a translated language table leaves no English text on any screen', () => {
  // The content must be built before this test, or the index cannot be read.
  const addresses = JSON.parse(readFileSync('build/res/fg/index.json', 'utf8')) as string[];
  const english = addresses.flatMap((address) => {
    const view = UiPackage.createByUrl(`ui://${address}`)!;
    const texts = textsIn(view).filter(isEnglish);
    view.dispose();
    return texts.map((text) => `${address}: ${text}`);
  });
  expect(english).toEqual([]);
});

it('in cells that mix texts and keys only the texts are translated', () => {
  const cell = (table: string, id: string | number, column: string) => {
    const { key, data } = translated(table);
    // Compares without conversion, so a numeric id must be passed as a number.
    return data.find((row) => row[0] === id)![key.indexOf(column)];
  };
  expect(cell('GameConfig', 915074, 'data')).toBe(
    `101900:${madeUp('Calendar')}:calendar,100500:${madeUp('Mail')}:mail`,
  );
  // Commas separate the entries of this cell, so a translation with a comma would split one. The
  // error comes when the table is requested.
  const withComma = translatedTables(new Map([['Calendar', 'Day, month']]));
  expect(() => withComma('GameConfig')).toThrow('"Day, month" stands among other texts');
});

// "Buy" gets no note, because "Sell" at place 0 is still used. "Sell" moves the place to 1, where
// "Sell all" finds "Sell everything". "Old" has no translation and is dropped.
it('a new list for translators keeps translations, and notes what a changed text was before', () => {
  expect(
    keepTranslations(
      ['Buy', 'Sell', 'Sell all'],
      [
        ['Sell', 'Vender'],
        ['Sell everything', 'Vender todo'],
        ['Old', ''],
        [105433, 'Libre'],
      ],
    ),
  ).toEqual([
    ['Buy', ''],
    ['Sell', 'Vender'],
    ['Sell all', '', 'before: Sell everything = Vender todo'],
    ['Sell everything', 'Vender todo'],
    [105433, 'Libre'],
  ]);
});

it('texts that are translated by id also note what a changed text was before', () => {
  const [[id, , english, meaning], ...others] = numberedRows([]);
  const note = 'before: Nobody = Niemand';
  const changed = numberedRows([[id, 'Niemand', 'Nobody', meaning]]);
  expect(changed).toEqual([[id, '', english, meaning, note], ...others]);
  // The note stays when the list is made again before the text is translated.
  expect(numberedRows(changed)).toEqual(changed);
});
