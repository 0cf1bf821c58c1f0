/* The slots of the exported functions lie back to back, by name, in the data that is constant after loading. */
SECTIONS {
    .slots : { *(SORT_BY_NAME(.data.rel.ro.*_arraddr)) }
}
INSERT BEFORE .data.rel.ro;
