import { TemplateReader } from '../core/TemplateReader';
import { readProps } from '../core/readProps';
import { splitList } from '../core/splitList';

/** An entry of an attribute text from a table. */
export interface PropertyEntry {
  /** Key of the attribute. */
  type: string;
  /** Percentage that the attribute adds, in ten-thousandths. */
  proportionValue: number;
  fixedValue: number;
  /** Table with the attribute. */
  temName: 'Property' | 'PropertyS';
  /** The attribute's name for players. */
  typeName: string;
  /** `proportionValue` in per cent. */
  proValue_B: number;
  /** `proportionValue` as a fraction: 1 is 100 %. */
  proValue_W: number;
}

/** Reads "1:key_share_flat,…|2:…". Keys after "2:" are from the table `PropertyS`, all others from `Property`. */
export function formatString(text: string): PropertyEntry[] {
  return splitList(text, '|').flatMap((group) => {
    const [, table, attributes] = /^(?:([12]):)?(.*)$/.exec(group)!;
    return readProps(attributes).map(({ key, share: tenThousandths, flat }) => ({
      type: key,
      proportionValue: tenThousandths,
      fixedValue: flat,
      temName: table === '2' ? ('PropertyS' as const) : ('Property' as const),
      typeName: TemplateReader.getPropertyToName(key),
      proValue_B: tenThousandths / 100,
      proValue_W: tenThousandths / 10000,
    }));
  });
}
