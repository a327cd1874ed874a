import { Container, Sprite, Text, Texture } from 'pixi.js';
import { Pool } from '../../engine/Pool';
import { facesFor } from '../../engine/ui/faces';
import { UiConfig } from '../../engine/ui/UiConfig';
import { UiPackage } from '../../engine/ui/UiPackage';
import { showPicture } from './pictures';

const POOL_KEY = 'battleText';
const PACKAGE = 'BattleStage';
const RED = { fill: '#ff4f1e', border: '#843c13' };
const GREEN = { fill: '#4bdc8d', border: '#10676e' };

/**
 * A number or a word over a unit, made of pictures. Laying out real text would be too slow during a battle. The kind of
 * the text (`TEXT_NUM_CRIT` …) selects the word in front of it and the style of its digits. `BattleTextPlay` moves the
 * texts.
 */
export class BattleText extends Container {
  static readonly TEXT_NUM_DODGE = 1;
  static readonly TEXT_NUM_RECOVER = 2;
  static readonly TEXT_NUM_DAMAGE_ME = 3;
  static readonly TEXT_NUM_DAMAGE = 4;
  static readonly TEXT_NUM_CRIT = 5;
  static readonly TEXT_NUM_BLOOD = 6;
  static readonly TEXT_NUM_FIRE = 7;
  static readonly TEXT_NUM_POISON = 8;
  static readonly TEXT_NUM_PROTET = 9;
  static readonly TEXT_NUM_NODMG = 10;
  static readonly TEXT_BUFF = 11;
  static readonly TEXT_DEBUFF = 12;
  static readonly TEXT_NUM_CRIT_ENEMY = 13;

  /** The picture in front of a text, by its kind. */
  static readonly TEXT_PRE_ICON: Readonly<Record<number, string>> = {
    [BattleText.TEXT_NUM_CRIT]: 'crit',
    [BattleText.TEXT_NUM_CRIT_ENEMY]: 'crit_enemy',
    [BattleText.TEXT_NUM_DODGE]: 'dodge',
    [BattleText.TEXT_NUM_NODMG]: 'nodmg',
    [BattleText.TEXT_NUM_PROTET]: 'protect',
    [BattleText.TEXT_BUFF]: 'buff',
    [BattleText.TEXT_DEBUFF]: 'debuff',
  };
  /** Style of the digits, by the kind of the text. The pictures are named "damage_0" to "damage_9". */
  static readonly TEXT_NUM: Readonly<Record<number, string>> = {
    [BattleText.TEXT_NUM_CRIT]: 'damage_me',
    [BattleText.TEXT_NUM_CRIT_ENEMY]: 'damage',
    [BattleText.TEXT_NUM_PROTET]: 'protect',
    [BattleText.TEXT_NUM_DAMAGE_ME]: 'damage_me',
    [BattleText.TEXT_NUM_DAMAGE]: 'damage',
    [BattleText.TEXT_NUM_RECOVER]: 'recover',
    [BattleText.TEXT_NUM_FIRE]: 'fire',
    [BattleText.TEXT_NUM_POISON]: 'poison',
    [BattleText.TEXT_NUM_BLOOD]: 'blood',
  };

  /** Width of the pictures that have been added, in pixels. */
  diswidth = 0;
  scale_text = 1;
  /** Reused for each text, which shows the first `shownPictures` of them. */
  private readonly glyphs: Sprite[] = [];
  private shownPictures = 0;
  /** The name of a buff. */
  private word: Text | null = null;

  static getText(kind: number, text: string | number, gap = 0, scale = 1): BattleText {
    return Pool.take(POOL_KEY, () => new BattleText()).draw(kind, String(text), gap, scale);
  }

  clear(): void {
    this.word?.destroy();
    this.word = null;
    for (const glyph of this.glyphs) glyph.visible = false;
    Pool.recover(POOL_KEY, this);
  }

  /** Both scale factors as one property, so that one tween can change them. */
  get scaleBoth(): number {
    return this.scale.x;
  }

  set scaleBoth(value: number) {
    this.scale.set(value);
  }

  /**
   * Draws a text that appears over a unit, such as its damage. Some kinds begin with a picture, for example "critical".
   * Behind it stands a number, with a picture for each digit, or the name of a buff as real text.
   */
  private draw(kind: number, text: string, gap: number, scale: number): this {
    this.alpha = 1;
    this.scale_text = scale;
    for (const glyph of this.glyphs) glyph.visible = false;
    // Each added picture increases both.
    this.shownPictures = 0;
    this.diswidth = 0;
    const icon = BattleText.TEXT_PRE_ICON[kind];
    const iconSize = icon ? pictureSize(icon) : null;
    if (iconSize) this.addPicture(icon, iconSize, 0, gap);
    const digitStyle = BattleText.TEXT_NUM[kind];
    if (digitStyle) this.addDigits(digitStyle, text, iconSize?.height ?? 0, gap);
    else if (text) this.write(text, this.diswidth, kind === BattleText.TEXT_BUFF);
    return this;
  }

  /**
   * Adds a picture for each character, such as "damage_7". All pictures have the same top, which centres the first one
   * beside the icon, if there is one.
   */
  private addDigits(style: string, text: string, iconHeight: number, gap: number): void {
    const pictures = [...text].flatMap((character) => {
      const name = `${style}_${character}`;
      const size = pictureSize(name);
      return size ? [{ name, size }] : [];
    });
    const [first] = pictures;
    const sharedTop = first && iconHeight ? (iconHeight - first.size.height) / 2 : 0;
    for (const { name, size } of pictures) this.addPicture(name, size, sharedTop, gap);
  }

  /** Adds a picture on the right of the others. */
  private addPicture(name: string, { width }: { width: number }, top: number, gap: number): void {
    const glyph = (this.glyphs[this.shownPictures++] ??= this.addChild(new Sprite(Texture.EMPTY)));
    showPicture(glyph, name, PACKAGE);
    glyph.visible = true;
    glyph.position.set(this.diswidth, top);
    this.diswidth += width + gap;
  }

  /** Writes the name of a buff. In battles, red is the colour of helpful buffs and green that of harmful ones. */
  private write(text: string, x: number, isHelpful: boolean): void {
    const { fill, border } = isHelpful ? RED : GREEN;
    this.word = new Text({
      text,
      style: {
        fontFamily: facesFor(UiConfig.boldFont, text),
        fontSize: 30,
        align: 'left',
        fill,
        stroke: { color: border, width: 2 },
      },
    });
    this.word.x = x;
    this.addChild(this.word);
  }
}

function pictureSize(name: string): { width: number; height: number } | null {
  const item = UiPackage.itemByUrl(`ui://${PACKAGE}/${name}`)?.item;
  return item?.kind === 'image' ? item : null;
}
