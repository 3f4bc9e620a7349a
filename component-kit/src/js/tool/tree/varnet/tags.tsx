/*
 * Small labels that mark contacts and groups in the picker, all drawn by one element.
 */
import { word } from '../web-pc-lang';

interface TagProps {
  name?: string;
}

const Tag = ({ name, kind }: { name: string; kind: string }) => (
  <span className={`im-tag ${kind}`} data-tips={name}>
    {name}
  </span>
);

/**
 * The default text is looked up at each drawing, so texts merged later count.
 */
export const TagCloudUser = ({ name = word('smallCloudUser') }: TagProps) => (
  <Tag kind="im-tag1" name={name} />
);

export const TagCloudGroup = ({ name = word('smallCloudGroup') }: TagProps) => (
  <Tag kind="im-tag1" name={name} />
);

export const TagDeptGroup = () => <Tag kind="im-tag2" name={word('deptGroup')} />;

export const TagPublicGroup = () => <Tag kind="im-tag4" name={word('publicGroup')} />;
