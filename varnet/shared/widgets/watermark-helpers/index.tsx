import './watermark-helpers.css';
import { getWatermarkDataUrl, Watermark, type WatermarkProps } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import dayjs from 'dayjs';
import { observer } from 'mobx-react';
import type { HTMLAttributes } from 'react';
import { companyConfig, loginText } from '../../page';

/** Whether the organisation marks its screens with who looks at them. */
export const isEnable = (): boolean => Number(companyConfig().corp_conf?.water_mark) === 1;

/** The lines of the watermark: name, account and day. */
export const getContentsArr = (): string[] => [
  loginText('name') || 'nameUndefined',
  loginText('account') || 'accountUndefined',
  dayjs().format('YYYY-MM-DD'),
];

/** The watermark over the whole window. A mounted one keeps its texts, so new texts mount another. */
export function WatermarkVnode({ className, ...props }: WatermarkProps) {
  const text = props.text ?? getContentsArr();
  return (
    <Watermark
      {...props}
      key={String(text)}
      text={text}
      className={classNames('page-watermark', className)}
    />
  );
}

export const WatermarkOrNull = observer((props: WatermarkProps) =>
  isEnable() ? <WatermarkVnode {...props} text={props.text ?? getContentsArr()} /> : null,
);

/** The tile of the watermark as the address of a PNG picture. */
export const getDataUrl = (): string => getWatermarkDataUrl(getContentsArr());

export const getWatermarkBase64Data = (): string =>
  getDataUrl().replace(/^data:image\/png;base64,/i, '');

/** The organisation's almost invisible picture, which marks screenshots. */
export const getDarkWatermarkBase64Data = (): string =>
  companyConfig().corp_conf?.water_mark_conf?.blind ?? '';

/** Checked, since the picture's data is put into a style rule. */
const BASE64 = /^[a-z\d+/]+=*$/i;

/** Adds a style rule with the picture. Only the first one counts. */
function addRule(data: string): void {
  const styles = document.getElementById('watermark_style');
  if (!styles || styles.dataset.dark || !BASE64.test(data)) return;
  styles.dataset.dark = 'true';
  styles.append(`.dark-watermark{background-image:url("data:image/png;base64,${data}")}`);
}

const isHidden = (): boolean => location.href.includes('hide_dwm=1');

export const DarkWatermarkOrNull = observer(
  ({ className, style, ...props }: HTMLAttributes<HTMLDivElement>) => {
    const data = getDarkWatermarkBase64Data();
    if (!data) return null;
    addRule(data);
    return (
      <div
        {...props}
        className={classNames('dark-watermark', className)}
        style={isHidden() ? { ...style, opacity: 0 } : style}
      />
    );
  },
);
