import { DetailSection } from './DetailSection';
import { showAttributes } from './attributeList';
import type { HeroDetailInfos } from './detailRecords';

/** All attributes of a hero. */
export class HeroDetailPropSimple extends DetailSection<'Hero3/com_prop_new'> {
  constructor() {
    super('com_prop_new', 'com_prop');
  }

  override onDisplay(record: HeroDetailInfos | null = null): boolean {
    const list = this.view.getChild('lst_prop');
    showAttributes(list, record?.addInfo.attributes ?? {});
    this.fitTo(list);
    return true;
  }
}
