import { attributeValue, parseAttributes, propName } from '../../core/attr';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';

// Buffs that the player finds in a run of the treasure hunt. Each one raises attributes of his heroes until the run
// ends.

/** Icon of a buff. Gold is the placeholder for a buff without one. */
export function iconOf(buff: number): string {
  const item = TemplateReader.getTemplateById(TemplateReader.HBUFF, buff)?.item;
  return ResConfig.getUItemIconUrl(item || GameDataConfig.RESOURCE_ID_GOLD);
}

/** Text of the attributes that `count` buffs of one kind give together. */
export function textPropsByNum(buff: number, count = 1): string {
  const text = TemplateReader.getTemplateById(TemplateReader.HBUFF, buff)?.prop ?? '';
  return Object.entries(parseAttributes(text))
    .map(([key, entry]) => {
      const total = { ...entry, Per: entry.Per * count, base: entry.base * count };
      return propName(key, entry.type) + attributeValue(total);
    })
    .join(', ');
}
