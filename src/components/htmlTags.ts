/** The only tags that text from outside may hold. */
export const HTML_TAGS = [
  'a b blockquote br code del div em h1 h2 h3 h4 h5 h6 hr i img ins li mark ol p pre s small span strong sub sup',
  'table tbody td tfoot th thead tr u ul',
].flatMap(names => names.split(' '))
