/*
 * Checks how picture names and paths become emblems and drawings, using the real tables and
 * content/art/emblems.json, so a change of data can fail these tests as well as a change of code.
 * Comparing the SVG bodies shows whether two pictures look different; only the path test also
 * paints them.
 */
import { describe, expect, it } from 'vitest';
import { KING_SIGNS } from '../../../src/legion/rules';
import { paint } from '../atlas';
import { rowsOf } from '../tables';
import { chooseEmblem } from './emblemChoice';
import { drawingFor } from './pictureRules';

describe('pictures', () => {
  it('show the emblem that is set, or one that fits the name, or always the same one of their folder', () => {
    expect(chooseEmblem('Icon/Main', '10003').emblem).toBe('wheat');
    expect(chooseEmblem('Icon/Main', 'trophy').emblem).toBe('trophy');
    expect(chooseEmblem('Icon/Item', '5', 'War Gold').emblem).toBe('gold-bar');
    expect(chooseEmblem('Icon/Skill', '1531023', 'Frost Mail').emblem).toBe('scale-mail');
    // The id has no letters and no name is given, so unless an emblem is set for it, 987654 modulo
    // the number of the folder's emblems decides.
    expect(chooseEmblem('Icon/Item', '987654')).toEqual(chooseEmblem('Icon/Item', '987654'));
  });

  it('include ten different signs for the flags of legions, two of them for the king', () => {
    // Signs are all white, so only different emblems can make their bodies differ.
    const signs = [1, 2, 3, 4, 5, 6, 7, 8, ...KING_SIGNS].map(
      (id) => drawingFor(`res/Icon/Legion/sign_${id}.png`)!.body,
    );
    expect(new Set(signs).size).toBe(10);
  });

  it('differ for the skills of each hero', () => {
    // A row without an icon uses its own id as the picture.
    const pictureOf = new Map(rowsOf('Skill').map(({ id, icon }) => [String(id), String(icon || id)]));
    const bodyOf = (picture: string) => drawingFor(`res/Icon/Skill/${picture}.png`)!.body;
    for (const { name, sk: skills, talentSkill } of rowsOf('Hero')) {
      // Picks the seven-digit ids out of the joined text, whatever separates them.
      const ids = `${skills},${talentSkill}`.match(/\d{7}/g) ?? [];
      // The second level of a skill has the picture of the first one.
      const pictures = new Set(ids.flatMap((id) => pictureOf.get(id) ?? []));
      expect(new Set([...pictures].map(bodyOf)).size, String(name)).toBe(pictures.size);
    }
  });

  it('exist for every path of a picture, and for no other file', async () => {
    for (const path of [
      'res/Icon/Hero/1001.png',
      'res/Icon/Hero/circle_7.png',
      'res/Pic/Hero/bustbg_4.png',
      'res/Icon/Legion/flag_3.png',
      'res/Icon/City/2_3_own.webp',
      'res/Icon/Other/x.png',
      'res/Img/bg_banner1.png',
      'res/bg/ActivityBg/act_sign.jpg',
      'res/bg/SceneSwitch/1.jpg',
      'res/bg/Build/skin_3/model_7.png',
      'res/bg/Build/skin_2/black_4_3.webp',
    ])
      expect((await paint(drawingFor(path)!, 0.1)).toBuffer('image/png').length, path).toBeGreaterThan(100);
    // The first three fail the path pattern; the last matches it, but the rule for Img returns
    // null.
    for (const path of ['res/fg/Shop.fui', 'res/Icon/Hero/1001.json', 'data/template.zip', 'res/Img/y.png'])
      expect(drawingFor(path), path).toBeNull();
  });
});
