import { num } from '../../core/num';
import { TemplateReader } from '../../core/TemplateReader';
import { CityData } from '../../worldmap/CityData';
import { postsOf } from '../../worldmap/seatRules';
import { MinisterLogic } from '../MinisterLogic';

/** The player or computer player who holds a post in a city. */
export type CityHolder = CityData['CitySimpleInfos'][number]['units'][number];

export const isComputerPlayer = ({ fake }: CityHolder): boolean => fake === 1;

const isMinister = (holder: CityHolder): boolean =>
  !isComputerPlayer(holder) && !!MinisterLogic.inst.getMinisterDataByPlayerUID(num(holder.playerUid));

/** The holders of the posts in all cities. Players who also have a post at court are left out. */
export function cityHolders(): { cityId: number; post: number; holder: CityHolder }[] {
  return CityData.inst.CitySimpleInfos.flatMap(({ cityId, units: holders }) => {
    const posts = postsOf(TemplateReader.getTemplateById(TemplateReader.CITY, cityId));
    return posts.flatMap((post, index) => {
      const holder = holders[index];
      return holder && !isMinister(holder) ? [{ cityId, post, holder }] : [];
    });
  });
}
