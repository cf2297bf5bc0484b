declare module 'virtual:open-source-notices' {
  const notices: { name: string; license: string; link: string; author: string }[];
  export default notices;
}
