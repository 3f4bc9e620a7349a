import { Button } from '../button';
import type { PickerButton } from './types';

interface BottomBoxProps {
  bottomBtn: readonly PickerButton[];
  onClick: (button: PickerButton) => void;
}

/** The first button stands rightmost. */
export const BottomBox = ({ bottomBtn, onClick }: BottomBoxProps) => (
  <div className="tree-bottom">
    {bottomBtn.map((button, index) => {
      const { txt, text = txt, key: _key, ...others } = button;
      return (
        // biome-ignore lint/suspicious/noArrayIndexKey: a button is known by its place
        <Button key={index} {...others} onClick={() => onClick(button)}>
          {text}
        </Button>
      );
    })}
  </div>
);
